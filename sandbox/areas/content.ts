// The content service: the articles in each column (栏目) of the app, with their likes and comments.
import { schedule, getTimestamp, createId, ok, okPage, createOncePerUser, refuse, requireSignIn } from '../core'
import { listArticlesInColumn, findArticle } from '../data/articles'
import type { PublishedArticle } from '../data/articles'
import type { RouteTable, User } from '../core'
import type { Article, ArticleComment } from '@/api/home'

interface Reader {
  likes: Set<string>
  reads: string[]
  shares: string[]
  /** The user's approved comments by article id, newest first. */
  comments: Map<string, ArticleComment[]>
}

const getReader = createOncePerUser<Reader>(() => ({ likes: new Set(), reads: [], shares: [], comments: new Map() }))

const countOccurrences = (ids: string[], id: string) => ids.filter((item) => item === id).length

/** Creates the time of a comment, some time after the article was published. */
function createCommentTime({ publishTime = getTimestamp() }: Pick<PublishedArticle, 'publishTime'>, position: number): string {
  return getTimestamp(Math.min(0, (Date.parse(publishTime) - Date.now()) / 60_000 + position * 47))
}

/** The user's approved comments, then those of other readers. */
function listComments({ id, comments = [], ...published }: PublishedArticle, user: User): ArticleComment[] {
  const otherComments = comments.map(([createName, commentInfo], index) => ({
    id: `${id}${index}`,
    createName,
    commentInfo,
    gmtCreate: createCommentTime(published, comments.length - index),
  }))
  return [...(getReader(user).comments.get(id) ?? []), ...otherComments]
}

/** Adds the user's own likes, reads, shares and comments to the article's counters. */
function addOwnCounts(published: PublishedArticle, user: User): Article {
  const { comments = [], ...article } = published
  const { likes, reads, shares, comments: ownComments } = getReader(user)
  const ownLikeCount = Number(likes.has(article.id))
  return {
    ...article,
    ilookCount: (article.ilookCount ?? 0) + countOccurrences(reads, article.id),
    ilikeCount: (article.ilikeCount ?? 0) + ownLikeCount,
    iforwardCount: (article.iforwardCount ?? 0) + countOccurrences(shares, article.id),
    isCmsInfoLike: ownLikeCount,
    cmsInfoCommentList: { total: comments.length + (ownComments.get(article.id)?.length ?? 0) },
  }
}

export default {
  'POST cms-admin/api/app/info/queryInfoByPage': ({ body, user }) =>
    okPage(
      listArticlesInColumn(body.colCode).map((article) => addOwnCounts(article, user)),
      body,
    ),

  // An article can be a link to another article (`realId`). Then return the linked article's text, but keep this article's id and title.
  'POST cms-admin/api/app/info/getInfoById': ({ body, user }) => {
    const article = findArticle(body.id)
    const displayedArticle = body.realId ? findArticle(body.realId) : article
    if (!article || !displayedArticle) return refuse('这篇文章已经下架')
    getReader(user).reads.push(displayedArticle.id)
    return ok({
      ...addOwnCounts(displayedArticle, user),
      id: article.id,
      conTitle: article.conTitle,
      jumpNewText: article.jumpNewText,
    })
  },
  'POST cms-admin/api/comment/queryReviewByPage': ({ body, user }) => {
    const article = findArticle(body.infoId)
    return okPage(article ? listComments(article, user) : [], body)
  },
  'POST cms-admin/api/app/info/setForwardCount': ({ body, user }) => {
    getReader(user).shares.push(body.id)
    return ok()
  },
  'POST cms-admin/api/cmscolumn/noLoginGetCmscolumn': ok([]),

  ...requireSignIn({
    'POST cms-admin/api/app/info/getLike': ({ body, user }) => {
      const { likes } = getReader(user)
      if (!likes.delete(body.id)) likes.add(body.id)
      return ok()
    },
    'POST cms-admin/api/comment/saveReview': ({ body, user }) => {
      const commentInfo = String(body.commentInfo ?? '').trim()
      if (!commentInfo || !findArticle(body.infoId)) return refuse('留言没有提交成功，请稍后再试')
      const createName = user.phone.replace(/^(\d{3})\d{4}/, '$1****')
      const comment = { id: createId(), createName, gmtCreate: getTimestamp(), commentInfo }
      schedule(user, 10, () => {
        const { comments } = getReader(user)
        comments.set(body.infoId, [comment, ...(comments.get(body.infoId) ?? [])])
      })
      return ok(1)
    },
  }),
} satisfies RouteTable
