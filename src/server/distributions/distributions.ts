import { existsSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { editionNames } from '#domain/document'
import {
  endsPaper,
  momentText,
  paperLanguages,
  replacedPapers,
  replacesPaper,
  type SentPaper,
} from '#domain/reports/papers'
import type { Distribution, DistributionLink, Id, Time } from '#protocol'
import { draftFor, findScript, member, projectFor } from '../access'
import { accountByEmail } from '../accounts/accounts'
import { newToken } from '../accounts/tokens'
import type { Context } from '../context'
import { keepFile } from '../kept-files'
import { inMail } from '../mail/invitations'
import { wordsFor } from '../mail/words'
import { eachInTurn } from '../pace'
import { forbidden, notFound, Refusal } from '../refusal'
import type { DistributionLinkRow, DistributionRow, GroupRow, ScriptRow } from '../store/rows'
import type { Store } from '../store/store'
import { areColleagues } from '../views'

const day = 24 * 3_600_000

/** Each of a crew gets several papers a day; more comes from somebody who has the account and isn't its owner. */
const papersForEach = 10

/** The link with which the sender looks at the file. */
export const previewLink = 'Preview'

/** Whoever sends something in the name of a project belongs to those who write there; a guest in a script doesn't. */
export function mayDistribute(context: Context, { draftId }: { draftId: Id }) {
  const { store, accountId } = context
  member(context)
  const found = draftFor(store, accountId, draftId, 'author')
  const { projectId } = found.script
  if (projectId !== undefined) projectFor(store, accountId, projectId, 'author')
  return found
}

/** People who are sent something together. */
export function onGroup({ store, accountId }: Context, { groupId }: { groupId: Id }): GroupRow {
  const group = store.find('distributionGroups', groupId)
  if (!group) throw notFound()
  projectFor(store, accountId, group.project, 'author')
  return group
}

export function distributionFor(context: Context, { distributionId }: { distributionId: Id }) {
  const distribution = context.store.find('distributions', distributionId)
  if (!distribution) throw notFound()
  return { distribution, ...mayDistribute(context, distribution) }
}

const pathOf = ({ services }: Pick<Context, 'services'>, scriptId: Id, fileId: string): string =>
  join(services.pictures.folder('scripts', scriptId), `${fileId}.document`)

/** Lies beside the pictures of the script: it is counted and deleted with them. */
export async function keepPaper(
  { services }: Context,
  script: ScriptRow,
  content: Uint8Array | string,
): Promise<string> {
  await services.uploadRoom.take(script.ownerId, content.length)
  const fileId = newToken()
  await keepFile(pathOf({ services }, script.id, fileId), content)
  return fileId
}

/** Takes away what nobody was sent, with its files. */
export function deleteUnsent(context: Context, { id, scriptId, fileId }: DistributionRow): void {
  const { store, services } = context
  const files = [fileId, ...previewLinks(store, id).flatMap(({ fileId: own }) => own ?? [])]
  store.remove('distributionLinks', 'distributionId = ?', id)
  store.remove('distributions', 'id = ?', id)
  context.afterwards(() => {
    for (const file of files) rmSync(pathOf({ services }, scriptId, file), { force: true })
  })
}

/** What a link leads to: this one file, as long as its script is there. It is noted when it was opened first. */
export function openedFile(context: Context, linkId: string): { path: string; name: string } {
  const { store } = context
  const link = store.find('distributionLinks', linkId)
  const distribution = link && store.find('distributions', link.distributionId)
  const script = findScript(store, distribution?.scriptId)
  const path = distribution && script && pathOf(context, distribution.scriptId, link.fileId ?? distribution.fileId)
  if (!path || !existsSync(path)) throw new Refusal('not-found', 'This file is no longer here.')
  if (link.downloadedAt === undefined) store.update('distributionLinks', linkId, { downloadedAt: Date.now() })
  const { title } = distribution.data
  const { language = 'en' } = store.find('projects', script.projectId ?? '')?.info.settings.production ?? {}
  const name = link.fileId === undefined ? title : paperLanguages[language].say('%1 with Changes', title)
  return { path, name: `${name}.pdf` }
}

/** One for each file: first the script as it reads, then the one with its changes. */
export const previewLinks = (store: Store, distributionId: Id): DistributionLinkRow[] =>
  store.list('distributionLinks', 'distributionId = ? AND email = ? ORDER BY rowid', distributionId, previewLink)

export const distributionView = ({ store }: Pick<Context, 'store'>, row: DistributionRow): Distribution => {
  const { id, draftId, sender, createdAt, sentAt, data } = row
  const [preview, changes] = previewLinks(store, id)
  const { style: _style, baseId: _baseId, changelogs: _changelogs, ...told } = data
  return {
    ...told,
    id,
    draftId,
    sender,
    createdAt,
    ...(sentAt && { sentAt }),
    previewId: preview?.id ?? '',
    ...(changes && { changesId: changes.id }),
  }
}

export const linksOf = ({ store, services }: Context, distributionId: Id): DistributionLink[] =>
  store
    .list('distributionLinks', 'distributionId = ? ORDER BY rowid', distributionId)
    .map(({ id, email, fileId, downloadedAt, mailId }) => {
      const mail = mailId === undefined ? undefined : services.mailer.state(mailId)
      return {
        id,
        email,
        ...(fileId !== undefined && { withChanges: true as const }),
        ...(downloadedAt && { downloadedAt }),
        ...(mail && { mail }),
      }
    })

/** Has a role or an invitation in what the sender writes, too. A contact is only an address that somebody typed. */
function isKnown({ store, accountId }: Context, { id, projectId }: ScriptRow, email: string): boolean {
  const account = accountByEmail(store, email)
  if (account?.confirmedAt && areColleagues(store, accountId, account.id)) return true
  const invited = 'email = ? AND revokedAt IS NULL AND (inviterId = ? OR scriptId = ? OR projectId = ?)'
  return store.first('invitations', invited, email, accountId, id, projectId) !== undefined
}

/** Refuses more emails than one person has reason to send in a day, and more than a crew to people outside. */
export function askForDistribution(context: Context, script: ScriptRow, addresses: readonly string[]): void {
  const { store, account, services } = context
  if (account.confirmedAt === undefined) throw forbidden('Please confirm your email address first.')
  const since = Date.now() - day
  // A second file stands in the same email.
  const today = 'sender = ? AND sentAt > ? AND fileId IS NULL'
  const sent = store.column('distributionLinks', 'email', today, account.id, since)
  const { strangersPerDay } = services
  const mostPapers = papersForEach * strangersPerDay
  if (sent.length + addresses.length > mostPapers)
    throw new Refusal('too-many-tries', [
      'You can send %1 papers a day, each person’s counted. Ask whoever runs this server for more.',
      String(mostPapers),
    ])
  const people = [...new Set([...sent, ...addresses].map((email) => email.toLowerCase()))]
  if (people.length <= strangersPerDay) return
  if (people.filter((email) => !isKnown(context, script, email)).length > strangersPerDay)
    throw new Refusal('too-many-tries', [
      'You can send papers to %1 people a day who have no part in your projects. Invite the others first, or ask whoever runs this server for more.',
      String(strangersPerDay),
    ])
}

const written = (text: string) =>
  text
    .split('\n')
    .map((line) => inMail(line, 500))
    .join('\n')
    .trim()

/** A script with its changes marked, and the same in words. */
export interface Changes {
  fileId: string
  changelog: string
}

/** What is peculiar to one reader of a paper. */
interface Reader {
  email: string
  /** Since the version that they had. */
  changes?: Changes
  /** The papers that they were sent, whose place this one takes. */
  replaced: readonly DistributionRow[]
}

/** Whom the emails with a paper have reached, or may still reach, by address. */
function readersOf({ store, services }: Context, { id }: DistributionRow): Set<string> {
  const links = store.list('distributionLinks', 'distributionId = ? AND fileId IS NULL AND email <> ?', id, previewLink)
  const arrived = links.filter(({ mailId }) => mailId === undefined || services.mailer.state(mailId) !== 'failed')
  return new Set(arrived.map(({ email }) => email.toLowerCase()))
}

/** Those who go by a paper of a day that is still to come, and weren't told that it is gone. */
export function holdersOf(context: Context, paper: DistributionRow, all: readonly DistributionRow[]): string[] {
  const { id, sentAt, data } = paper
  // Somewhere it is still the day before.
  const today = new Date(Date.now() - day).toISOString().slice(0, 10)
  if (!sentAt || data.date === undefined || data.date < today) return []
  const told = all.filter((other) => other.data.endedIds?.includes(id)).map((other) => readersOf(context, other))
  return [...readersOf(context, paper)].filter((email) => !told.some((readers) => readers.has(email)))
}

const paperOf = ({ id, data }: DistributionRow): SentPaper => ({ ...data, id })

/**
 * Papers whose place one takes or would have taken, and what has replaced these since: the newest first, by the addresses
 * that they have reached.
 */
export async function papersBefore(
  context: Context,
  {
    id,
    draftId,
    sentAt = Date.now(),
    data,
  }: Pick<DistributionRow, 'draftId'> & {
    id?: Id
    sentAt?: Time
    data: SentPaper
  },
): Promise<Map<string, DistributionRow[]>> {
  const all = context.store.list(
    'distributions',
    'draftId = ? AND sentAt <= ? ORDER BY sentAt DESC, rowid DESC',
    draftId,
    sentAt,
  )
  const others = all.filter((paper) => paper.id !== id)
  const earlier = others.filter((paper) => endsPaper(data, paperOf(paper)))
  const sent = others.filter((paper) =>
    earlier.some((each) => each === paper || endsPaper(paperOf(paper), paperOf(each))),
  )
  const papers = new Map<string, DistributionRow[]>()
  await eachInTurn(sent, (paper) => {
    for (const reader of readersOf(context, paper)) papers.set(reader, [...(papers.get(reader) ?? []), paper])
  })
  return papers
}

/** Those that a reader goes by until this one comes. */
export const replacedFor = (
  { data }: Pick<DistributionRow, 'data'>,
  before: ReadonlyMap<string, readonly DistributionRow[]>,
  email: string,
): DistributionRow[] => {
  const had = before.get(email.toLowerCase()) ?? []
  const replaced = new Set(replacedPapers(data, had.map(paperOf)).map(({ id }) => id))
  return had.filter(({ id }) => replaced.has(id))
}

/** The changes that a reader was sent already. */
export function changesSentTo({ store }: Context, { id, data }: DistributionRow, email: string): Changes | undefined {
  const [link] = store.list(
    'distributionLinks',
    'distributionId = ? AND email = ? AND fileId IS NOT NULL ORDER BY rowid DESC',
    id,
    email,
  )
  const fileId = link?.fileId
  return fileId === undefined ? undefined : { fileId, changelog: data.changelogs?.[fileId] ?? data.changelog ?? '' }
}

/**
 * An email with links of their own; what was sent before goes on leading there. What people wrote stands in it as words
 * alone: no link of the email but its own leads anywhere.
 */
export function sendPaper(
  { services, store, account }: Context,
  { id: distributionId, data }: DistributionRow,
  { email, changes: own, replaced }: Reader,
): void {
  const { subject = '', message = '', title } = data
  const name = inMail(account.name)
  const files = [{ id: newToken() }, ...(own ? [{ id: newToken(), fileId: own.fileId }] : [])]
  const [script, changes] = files.map(({ id }) => `${services.linkUrl}/distro/${id}`)
  const { say, language } = wordsFor(store, email, account)
  const replacement = ({ sentAt = 0, data: earlier }: DistributionRow) => {
    const { date } = earlier
    const moment = momentText(sentAt, account.settings.timeZone, language)
    if (date !== undefined && !replacesPaper(data, earlier)) {
      const longDate = paperLanguages[language].longDate(date)
      return say(
        'No longer in force: "%1" for %2, which you were sent on %3.',
        inMail(earlier.subject || earlier.title, 200),
        longDate,
        moment,
      )
    }
    return date === undefined || date === data.date
      ? say('It replaces the one that you were sent on %1.', moment)
      : say('It replaces the one for %1 that you were sent on %2.', paperLanguages[language].longDate(date), moment)
  }
  const mailId = services.mailer.send({
    to: email,
    subject: inMail(subject || title, 200),
    text: [
      say('%1 sends you "%2" with %3.', name, inMail(subject || title), editionNames[services.edition]),
      ...replaced.map(replacement),
      written(message),
      changes ? say('Script: %1\nScript with Changes: %2', script!, changes) : script,
      own && written(own.changelog),
      say(
        changes
          ? 'These links are yours alone: whoever sent them sees when they were opened.'
          : 'This link is yours alone: whoever sent it sees when it was opened.',
      ),
    ]
      .filter(Boolean)
      .join('\n\n'),
  })
  const sent = { distributionId, sender: account.id, email, sentAt: Date.now(), mailId }
  for (const file of files) store.insert('distributionLinks', { ...file, ...sent })
}
