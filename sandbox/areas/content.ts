// The content service: articles by column, with what their readers think of them.
import { schedule, timestamp, newId, ok, paged, perWorld, refuse, requireSignIn } from '../core'
import { articlesInColumn, findArticle } from '../data/articles'
import type { PublishedArticle } from '../data/articles'
import type { RouteTable, World } from '../core'
import type { Article, ArticleComment } from '@/api/home'

interface Reader {
  likes: Set<string>
  reads: string[]
  shares: string[]
  /** By article, newest first, and only those that an editor has selected. */
  comments: Map<string, ArticleComment[]>
}

const readerOf = perWorld<Reader>(() => ({ likes: new Set(), reads: [], shares: [], comments: new Map() }))

const count = (ids: string[], id: string) => ids.filter((one) => one === id).length

/** Some time after the article, newest first. */
function commentedAt({ publishTime = timestamp() }: Pick<PublishedArticle, 'publishTime'>, place: number): string {
  return timestamp(Math.min(0, (Date.parse(publishTime) - Date.now()) / 60_000 + place * 47))
}

/** What an editor has selected of this reader's comments, then everybody else's. */
function commentsOn({ id, comments = [], ...published }: PublishedArticle, world: World): ArticleComment[] {
  const others = comments.map(([createName, commentInfo], index) => ({
    id: `${id}${index}`,
    createName,
    commentInfo,
    gmtCreate: commentedAt(published, comments.length - index),
  }))
  return [...(readerOf(world).comments.get(id) ?? []), ...others]
}

/** The article as this reader finds it. */
function asRead(published: PublishedArticle, world: World): Article {
  const { comments = [], ...article } = published
  const { likes, reads, shares, comments: own } = readerOf(world)
  const liked = Number(likes.has(article.id))
  return {
    ...article,
    ilookCount: (article.ilookCount ?? 0) + count(reads, article.id),
    ilikeCount: (article.ilikeCount ?? 0) + liked,
    iforwardCount: (article.iforwardCount ?? 0) + count(shares, article.id),
    isCmsInfoLike: liked,
    cmsInfoCommentList: { total: comments.length + (own.get(article.id)?.length ?? 0) },
  }
}

export default {
  'POST cms-admin/api/app/info/queryInfoByPage': ({ body, world }) =>
    paged(
      articlesInColumn(body.colCode).map((article) => asRead(article, world)),
      body,
    ),

  // An item that stands for another article shows that one's text, with its own counts and comments.
  'POST cms-admin/api/app/info/getInfoById': ({ body, world }) => {
    const article = findArticle(body.id)
    const shown = body.realId ? findArticle(body.realId) : article
    if (!article || !shown) return refuse('这篇文章已经下架')
    readerOf(world).reads.push(shown.id)
    return ok({ ...asRead(shown, world), id: article.id, conTitle: article.conTitle, jumpNewText: article.jumpNewText })
  },
  'POST cms-admin/api/comment/queryReviewByPage': ({ body, world }) => {
    const article = findArticle(body.infoId)
    return paged(article ? commentsOn(article, world) : [], body)
  },
  'POST cms-admin/api/app/info/setForwardCount': ({ body, world }) => {
    readerOf(world).shares.push(body.id)
    return ok()
  },
  'POST cms-admin/api/cmscolumn/noLoginGetCmscolumn': ok([]),

  ...requireSignIn({
    'POST cms-admin/api/app/info/getLike': ({ body, world }) => {
      const { likes } = readerOf(world)
      if (!likes.delete(body.id)) likes.add(body.id)
      return ok()
    },
    'POST cms-admin/api/comment/saveReview': ({ body, world }) => {
      const commentInfo = String(body.commentInfo ?? '').trim()
      if (!commentInfo || !findArticle(body.infoId)) return refuse('留言没有提交成功，请稍后再试')
      const createName = world.phone.replace(/^(\d{3})\d{4}/, '$1****')
      const comment = { id: newId(), createName, gmtCreate: timestamp(), commentInfo }
      schedule(world, 10, () => {
        const { comments } = readerOf(world)
        comments.set(body.infoId, [comment, ...(comments.get(body.infoId) ?? [])])
      })
      return ok(1)
    },
  }),
} satisfies RouteTable
