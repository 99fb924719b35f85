/*
 * Gathers the open public threads of a draft, and of the drafts heard in it, as plain data for
 * printing. Threads are filtered first by state and then by the requested tags; only then are
 * names and mentions turned into text. The paragraphs that remain anchored decide which text moves
 * go along.
 */
import { threadsOf } from '#domain/comments'
import { richTextToMarkedString } from '#domain/document'
import type { PrintedComments } from '#print'
import type { ExportRequest, Id } from '#protocol'
import { findDraft } from '../access'
import { draftsHeardIn, textMovesFrom } from '../comments/comments'
import type { Context } from '../context'
import { commentsOfDraft } from '../views'

/**
 * What is still open of what was said about a draft. Private comments are for nobody else, and a file leaves the house,
 * so they stay out of it.
 */
export async function commentsToPrint(
  { store, viewer }: Context,
  draftId: Id,
  tags: ExportRequest['tags'],
): Promise<PrintedComments> {
  const found = findDraft(store, draftId)
  const draftIds = found ? draftsHeardIn(viewer, found) : []
  const names = new Map<Id, string>()
  // Looks each account up once; one that can't be found is printed as '?'.
  const nameOf = (accountId: Id) => {
    if (!names.has(accountId)) names.set(accountId, store.find('accounts', accountId)?.name ?? '?')
    return names.get(accountId)!
  }
  const known = Object.fromEntries(
    draftIds
      .flatMap((each) => store.list('commentTags', 'draftId = ? ORDER BY name', each))
      .map(({ id, name }) => [id, name]),
  )
  const said = await Promise.all(draftIds.map((each) => commentsOfDraft(viewer, each)))
  // Tags that no longer exist are dropped before the filter, so a thread that had only such tags
  // counts as untagged.
  const open = [...threadsOf(said.flat()).values()]
    .filter(({ root }) => !root.info.chat && root.visibility === 'public' && root.resolvedAt === undefined)
    .map(({ root, replies }) => ({ root, replies, tagIds: [...root.tags].filter((id) => known[id] !== undefined) }))
    .filter(({ tagIds }) => {
      if (!tags || (tags.ids.size === 0 && !tags.untagged)) return true
      return tagIds.length === 0 ? tags.untagged === true : tagIds.some((id) => tags.ids.has(id))
    })
  const textOf = ({ content }: (typeof open)[number]['root']) => {
    const mentions = Object.fromEntries(
      (content.ranges ?? []).flatMap(({ attrs: { mention } }) => (mention ? [[mention, nameOf(mention)]] : [])),
    )
    // Only mentions and tags survive of the ranges, as these need names in place of ids; other
    // styling is left behind.
    return richTextToMarkedString(
      { ...content, ranges: content.ranges?.filter(({ attrs }) => attrs.mention || attrs.tag) },
      { mentions, tags: known },
    )
  }
  const anchored = open.flatMap(({ root }) => root.info.paragraphs.map(({ id }) => id))
  // Deleted comments go one by one, so the replies to a deleted root still print.
  return {
    threads: open.map(({ root, replies, tagIds }) => ({
      paragraphs: root.info.paragraphs,
      said: [root, ...replies]
        .filter(({ deleted }) => !deleted)
        .map((comment) => ({ name: nameOf(comment.author), text: textOf(comment) })),
      tags: tagIds.map((id) => known[id]!),
    })),
    textMoves: draftIds.flatMap((each) => textMovesFrom(store, each, anchored)),
  }
}
