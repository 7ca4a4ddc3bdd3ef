// The articles of the news page and the help page.
import { queryInfoByPage } from '@/api/home'
import type { Article } from '@/api/home'
import { ColumnType, TerminalType } from '@/utils/enums'
import { createPageStore } from './createPageStore'

/**
 * The server filters by `colCode`, so the two stores differ only in column and store id.
 */
const createArticleStore = (id: string, colCode: string) =>
  createPageStore({
    id,
    queryFunc: queryInfoByPage,
    queryParam: { terNum: TerminalType.app, colCode },
    // Keeps the first ten characters, so "2025-06-30 08:15:00" becomes "2025-06-30". An article
    // without a time gets an empty string.
    mapFunc: (item: Article): Article => ({ ...item, publishTime: item.publishTime?.slice(0, 10) ?? '' }),
  })

export const useArticlesStore = createArticleStore('articleMoreStore', ColumnType.appArticle)
export const useAboutMoreStore = createArticleStore('aboutMoreStore', ColumnType.appHelp)
