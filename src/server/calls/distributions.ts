/*
 * Keeps groups of recipients for a project, and makes, sends and lists papers from a draft. A
 * distribution is created first, with its file and preview links but no sentAt. Sending it settles
 * the addresses, works out the changes and replaced papers for each reader and sets sentAt; from
 * then on it can be sent again, but no longer deleted or sent as new. What has to be awaited
 * happens in prepare, whose result reaches run as its last argument, after the subject that the
 * right has found. Groups are rows of their own, read afresh whenever a distribution names them.
 */
import { newId } from '#domain/ids'
import { isMailAddress, plainMailAddress } from '#domain/mail-address'
import type { Calls } from '#protocol'
import { day, freshId, id, list, oneOf, optional, record, type Shape, textUpTo, tuple, upTo } from '#protocol/shape'
import { sentScriptStyle } from '#protocol/shapes/settings'
import { onProject, projectFor } from '../access'
import { newToken } from '../accounts/tokens'
import { call, query } from '../call'
import type { Context } from '../context'
import {
  askForDistribution,
  changesSentTo,
  deleteUnsent,
  distributionFor,
  distributionView,
  holdersOf,
  keepPaper,
  linksOf,
  mayDistribute,
  onGroup,
  papersBefore,
  previewLink,
  previewLinks,
  replacedFor,
  sendPaper,
} from '../distributions/distributions'
import { changesForReaders, type SentFiles, sentScript } from '../distributions/sent-scripts'
import { paperChoice } from '../exports/papers'
import { writtenFile } from '../exports/written-file'
import { projectChanged } from '../news'
import { eachInTurn } from '../pace'
import { invalid, notFound } from '../refusal'
import type { GroupRow, ScriptRow } from '../store/rows'
import { groupOf } from '../views'

/**
 * Creating is refused once a project has 500 groups, so the 500th still goes through and the 501st
 * doesn't.
 */
const mostGroups = 500
/**
 * Bounds the members of a group as well as the entries of one request. An entry may stand for a
 * whole group, so a single distribution can reach more than 1000 addresses.
 */
const mostMembers = 1000

/**
 * Renaming a group and adding or removing its members all go through here, so that no such change
 * is stored without the project being told.
 */
function changeGroup(context: Context, { id: groupId, project }: GroupRow, changes: Partial<GroupRow>): void {
  context.store.update('distributionGroups', groupId, changes)
  projectChanged(context, project, ['distributionGroups', groupId])
}

type Recipients = Calls['send-distribution']['params']['recipients']

/**
 * With all three fields optional, an entry with neither email nor groupId passes this shape;
 * addressesOf skips it. An entry with both counts for both. The cast gives the shape the type that
 * the protocol has for recipients.
 */
const recipients = upTo(
  mostMembers,
  list(record({ name: optional(textUpTo(200)), email: optional(textUpTo(320)), groupId: optional(id) })),
) as Shape<Recipients>

/** Everybody once, whoever named them; who joins a group later isn't among them. */
function addressesOf({ store }: Context, { projectId }: ScriptRow, chosen: Recipients): string[] {
  // As a set, a group that was chosen twice is read once. Entries without a groupId yield an empty
  // array, which flatMap drops.
  const groupIds = new Set(chosen.flatMap((one) => ('groupId' in one && one.groupId) || []))
  const ofGroups = [...groupIds].flatMap((groupId) => {
    const group = store.find('distributionGroups', groupId)
    // A group of another project is answered just like one that doesn't exist, so the caller can't
    // learn that it does.
    if (!group || group.project !== projectId) throw notFound()
    return group.data.map(({ email }) => email)
  })
  const named = [...chosen.flatMap((one) => ('email' in one && one.email) || []), ...ofGroups]
  // The key ignores capitals while the value keeps them: two spellings that differ in case become
  // one recipient. The later spelling wins, and as groups come after the single entries, that is
  // the group's.
  const addresses = new Map(named.map(plainMailAddress).map((email) => [email.toLowerCase(), email]))
  // One bad address refuses the whole request, even if it comes from a group, so nothing goes out
  // to a part of the recipients.
  for (const email of addresses.values())
    if (!isMailAddress(email)) throw invalid(['"%1" is not an email address.', email])
  // Also reached when the chosen groups are all empty.
  if (addresses.size === 0) throw invalid('Please choose somebody to send it to.')
  return [...addresses.values()]
}

/** Whom a paper goes to that can be sent now. */
function addressesFor(
  context: Context,
  chosen: Recipients,
  { distribution, script }: ReturnType<typeof distributionFor>,
): string[] {
  // send-distribution comes through here twice, in prepare and in run. Another request may have
  // sent the paper or changed a group while prepare was waiting, so run can't rely on the
  // addresses that prepare found.
  if (distribution.sentAt !== undefined) throw invalid('This was sent already.')
  const addresses = addressesOf(context, script, chosen)
  askForDistribution(context, script, addresses)
  return addresses
}

/** Changes in words for somebody who had another version than most, with what the sender has made of those of most. */
function editedFor(own: string, usual = '', edited: string): string {
  // This has to come before the check for an empty text: with no usual changelog and nothing
  // written by the sender, both are blank, and the reader keeps their own changes.
  if (edited.trim() === usual.trim()) return own
  // The sender has emptied a changelog that had text, so readers of other versions get none
  // either.
  if (!edited.trim()) return ''
  // Only lines starting with "- " that the usual changelog lacks are added. With own "- A" and "-
  // C", usual "- A" and "- B", and edited "New ending", the reader gets "New ending", then the
  // sentence below, then "- C".
  const known = new Set(usual.split('\n'))
  const others = own.split('\n').filter((line) => line.startsWith('- ') && !known.has(line))
  return [edited, ...(others.length > 0 ? ['Changed since you had it, too:', others.join('\n')] : [])].join('\n\n')
}

export const distributionCalls = [
  call('create-distribution-group', {
    params: record({ id: optional(freshId), projectId: id, name: textUpTo(200) }),
    right: onProject('author'),
    run(context, { id: groupId = newId(), projectId, name }) {
      const { store } = context
      const known = store.find('distributionGroups', groupId)
      if (known && known.project !== projectId) throw notFound()
      // The client may choose the id, so the same request can arrive twice. The second changes
      // nothing, not even the name.
      if (known) return
      if (store.column('distributionGroups', 'id', 'project = ?', projectId).length >= mostGroups)
        throw invalid('There are too many groups.')
      store.insert('distributionGroups', { id: groupId, project: projectId, name: name.trim(), data: [] })
      projectChanged(context, projectId, ['distributionGroups', groupId])
    },
  }),
  call('rename-distribution-group', {
    params: record({ groupId: id, name: textUpTo(200) }),
    right: onGroup,
    run(context, { name }, group) {
      // A blank name is passed over without a refusal, and the group keeps the one it has.
      if (name.trim()) changeGroup(context, group, { name: name.trim() })
    },
  }),
  call('add-group-member', {
    params: record({ groupId: id, name: textUpTo(200), email: textUpTo(320) }),
    right: onGroup,
    run(context, { name, email }, group) {
      const { data } = group
      const address = plainMailAddress(email)
      if (!isMailAddress(address)) throw invalid(['"%1" is not an email address.', address])
      if (data.length >= mostMembers) throw invalid('There are too many people in this group.')
      // An address occurs once in a group, whatever its capitals. Adding it again replaces the
      // member, who moves to the end with the new name and a new id.
      const others = data.filter((member) => member.email.toLowerCase() !== address.toLowerCase())
      const added = { id: newId(), name: name.trim(), email: address }
      changeGroup(context, group, { data: [...others, added] })
    },
  }),
  call('remove-group-member', {
    params: record({ groupId: id, memberId: id }),
    right: onGroup,
    run: (context, { memberId }, group) =>
      changeGroup(context, group, { data: group.data.filter((member) => member.id !== memberId) }),
  }),
  call('delete-distribution-group', {
    params: record({ projectId: id, groupId: id }),
    right: onProject('author'),
    run(context, { projectId, groupId }) {
      // The right was checked for projectId alone, so the project belongs in the condition:
      // without it, an author of one project could delete a group of another by its id.
      context.store.remove('distributionGroups', 'id = ? AND project = ?', groupId, projectId)
      projectChanged(context, projectId, ['distributionGroups', groupId])
    },
  }),
  call('create-distribution', {
    params: record({
      draftId: id,
      snapshotId: optional(id),
      kind: oneOf('script', 'sides', 'call-sheet', 'oneliner', 'shot-list', 'storyboard'),
      title: textUpTo(200),
      date: optional(day),
      dayIds: optional(upTo(1000, list(id))),
      boardId: optional(id),
      otherBoardIds: optional(upTo(1000, list(id))),
      report: optional(paperChoice),
      style: optional(sentScriptStyle),
    }),
    right: mayDistribute,
    async prepare(context, wanted, found): Promise<SentFiles> {
      const { draftId, snapshotId, title, report } = wanted
      // Without a report the paper is made from the script itself, and only this way can bring a
      // file of changes along. A report is written as a PDF and kept as a single file.
      if (!report) return sentScript(context, wanted, found)
      const request = {
        exportKind: 'schedule-report',
        format: 'pdf',
        name: title,
        edition: 'velmorapro',
        report,
      } as const
      const { content } = await writtenFile(context, draftId, request, snapshotId === undefined ? [] : [snapshotId])
      return { fileId: await keepPaper(context, found.script, content) }
    },
    run({ store, accountId: sender }, params, { script }, files) {
      const { draftId, snapshotId, kind, title, date, dayIds, boardId, otherBoardIds, style } = params
      const { fileId, changes } = files
      const distributionId = newId()
      // Absent values are left out instead of being stored as undefined. The changelog kept here
      // is the unedited one, which send-distribution later compares with the sender's text.
      const data = {
        kind,
        title,
        ...(date && { date }),
        ...(dayIds && { dayIds }),
        ...(boardId !== undefined && { boardId }),
        ...(otherBoardIds && { otherBoardIds }),
        ...(snapshotId !== undefined && { snapshotId }),
        ...(style && { style }),
        ...(changes && { baseId: changes.baseId }),
        ...(changes?.changelog && { changelog: changes.changelog }),
      }
      const createdAt = Date.now()
      store.insert('distributions', {
        id: distributionId,
        draftId,
        scriptId: script.id,
        fileId,
        sender,
        createdAt,
        data,
      })
      // The first preview link has no file of its own and stands for the paper; a second is added
      // if there is a file of changes. The order matters, as send-distribution takes the second of
      // previewLinks for the changes.
      for (const own of [undefined, ...(changes ? [changes.fileId] : [])])
        store.insert('distributionLinks', { id: newToken(), distributionId, sender, email: previewLink, fileId: own })
      return { distributionId }
    },
  }),
  call('send-distribution', {
    params: record({
      distributionId: id,
      subject: textUpTo(200),
      message: textUpTo(10_000),
      changelog: optional(textUpTo(100_000)),
      endedIds: optional(upTo(1000, list(id))),
      recipients,
    }),
    right: distributionFor,
    async prepare(context, { recipients: chosen, endedIds }, found) {
      const { distribution } = found
      const addresses = addressesFor(context, chosen, found)
      // Both need the recipients or the papers sent earlier, and both are awaited, so they are
      // collected here for run to use without waiting.
      return {
        before: await papersBefore(context, { ...distribution, data: { ...distribution.data, endedIds } }),
        changes: await changesForReaders(context, distribution, found, addresses),
      }
    },
    run(context, { distributionId, recipients: chosen, ...written }, found, prepared) {
      const { subject, message, changelog = '', endedIds } = written
      const { distribution } = found
      const data = { ...distribution.data, ...(endedIds && { endedIds }) }
      // Without a second preview there is no usual file of changes, and usual stays undefined.
      const [, preview] = previewLinks(context.store, distributionId)
      const usual = preview?.fileId === undefined ? undefined : { fileId: preview.fileId, changelog }
      const readers = addressesFor(context, chosen, found).map((email) => {
        const own = prepared.changes.get(email) ?? undefined
        // Three cases: "usual" gives the file most readers get with the sender's text, an own file
        // gets its text from editedFor, and a reader without either gets no changes.
        const changes =
          own === 'usual' ? usual : own && { ...own, changelog: editedFor(own.changelog, data.changelog, changelog) }
        return { email, changes, replaced: replacedFor({ data }, prepared.before, email) }
      })
      // Keeps the texts of readers with a file of their own, by file id. The usual one is
      // recognized by being the very same object and is stored as changelog already.
      const changelogs = Object.fromEntries(
        readers.flatMap(({ changes }) =>
          changes && changes !== usual ? [[changes.fileId, changes.changelog] as const] : [],
        ),
      )
      // The row is marked as sent before the loop below, and sendPaper is given the merged row,
      // with subject, message and changelogs in it.
      const sent = { sentAt: Date.now(), data: { ...data, subject, message, changelog, changelogs } }
      context.store.update('distributions', distributionId, sent)
      for (const reader of readers) sendPaper(context, { ...distribution, ...sent }, reader)
    },
  }),
  call('delete-distribution', {
    params: record({ distributionId: id }),
    right: distributionFor,
    run(context, _params, { distribution }) {
      // What was sent stays, since its readers hold links to it.
      if (distribution.sentAt !== undefined) throw invalid('This was sent already.')
      deleteUnsent(context, distribution)
    },
  }),
  call('send-distribution-again', {
    params: record({ distributionId: id, emails: upTo(mostMembers, list(textUpTo(320))) }),
    right: distributionFor,
    prepare: (context, _params, { distribution }) => papersBefore(context, distribution),
    run(context, { distributionId, emails }, { distribution, script }, before) {
      // The preview links belong to the sender, so they must not count as somebody the paper was
      // sent to.
      const links = linksOf(context, distributionId).filter(({ email }) => email !== previewLink)
      const waiting = new Set(links.filter(({ mail }) => mail === 'waiting').map(({ email }) => email))
      const known = new Set(links.map(({ email }) => email))
      // Only who has a link already and no mail still waiting is sent it again. Of the emails A,
      // A, B and C, with B waiting and C without a link, just A is left.
      const again = [...new Set(emails)].filter((email) => known.has(email) && !waiting.has(email))
      askForDistribution(context, script, again)
      for (const email of again) {
        sendPaper(context, distribution, {
          email,
          changes: changesSentTo(context, distribution, email),
          replaced: replacedFor(distribution, before, email),
        })
      }
    },
  }),
]

export const distributionQueries = [
  query('project-groups', tuple(id), async (context, projectId) => {
    const { store, accountId } = context
    projectFor(store, accountId, projectId, 'author')
    // Ordering by rowid keeps the list steady when a group is renamed or its members change.
    const ids = store.column('distributionGroups', 'id', 'project = ? ORDER BY rowid', projectId)
    await eachInTurn(ids, (groupId) => {
      const group = store.find('distributionGroups', groupId)
      // The ids were read beforehand, so a group can be gone by its turn; its path is then
      // included without a value.
      context.includeRead([['distributionGroups', groupId], group && groupOf(group)])
    })
    return { ids }
  }),
  query('draft-distributions', tuple(id), async (context, draftId) => {
    // Called for its refusal alone; the result isn't needed.
    mayDistribute(context, { draftId })
    const { store } = context
    const ids = store.column('distributions', 'id', 'draftId = ? ORDER BY createdAt DESC', draftId)
    const rows = await eachInTurn(ids, (distributionId) => store.find('distributions', distributionId))
    const all = rows.flatMap((row) => row ?? [])
    const distributions = await eachInTurn(all, (row) => {
      // Needs all distributions of the draft, not just this row, which is why the rows are read
      // completely before the views are made.
      const heldBy = holdersOf(context, row, all)
      return { ...distributionView(context, row), ...(heldBy.length > 0 && { heldBy }) }
    })
    return { distributions }
  }),
  query('distribution-links', tuple(id), (context, distributionId) => {
    // Refuses whoever may not see this distribution before its links are read.
    distributionFor(context, { distributionId })
    return { links: linksOf(context, distributionId) }
  }),
]
