// The columns that fill a page of their own: news and help.
import { queryInfoByPage } from '@/api/home'
import type { Article } from '@/api/home'
import { ColumnType, TerminalType } from '@/utils/enums'
import { createPageStore } from './createPageStore'

const column = (id: string, colCode: string) =>
  createPageStore({
    id,
    queryFunc: queryInfoByPage,
    queryParam: { terNum: TerminalType.app, colCode },
    mapFunc: (item: Article): Article => ({ ...item, publishTime: item.publishTime?.slice(0, 10) ?? '' }),
  })

export const useArticleMoreStore = column('articleMoreStore', ColumnType.appArticle)
export const useAboutMoreStore = column('aboutMoreStore', ColumnType.appHelp)
