import { editionNames } from '#domain/document'
import type { Context } from '../context'
import { Refusal } from '../refusal'
import type { AccountRow, InvitationRow } from '../store/rows'
import { invitationTitle } from '../views'
import { wordsFor } from './words'

const day = 24 * 3_600_000

/** What mail programs make links of: "https://" and names such as "example.org". */
const protocolEnd = /:\/+/g
const dotInName = /(?<=[\p{L}\p{N}-])[.。．｡](?=\p{L}{2})/gu

/** What people wrote, as far as an email of ours repeats it: strangers read it as our own words, and follow no link of it. */
export function inMail(text = '', longest = 100): string {
  const line = text
    .slice(0, 10 * longest)
    .replace(protocolEnd, ': ')
    .replace(dotInName, '. ')
    .replace(/\s+/g, ' ')
    .trim()
  return line.length > longest ? `${line.slice(0, longest - 1).toWellFormed()}…` : line
}

/** Schools invite whole years, and somebody made them administrators for that. */
const today = 'email IS NOT NULL AND teamId IS NULL AND createdAt > ?'
/** Asking a reader once more sends an email to their account. */
const reviewsToday = '(email IS NOT NULL OR reviewerId IS NOT NULL) AND createdAt > ?'
/** Those whom somebody named when they made a copy: their shares are as old as that. */
const broughtByCopies =
  'createdAt > ? AND accountId != ? AND draftId IN (SELECT id FROM drafts WHERE creatorId = ? AND createdAt = memberships.createdAt)'

/** Refuses more emails than one person writes in a day, to a work, to reviews and to copies together. */
export function askForMails({ store, services, accountId }: Context, count: number): void {
  const dayAgo = Date.now() - day
  const sent =
    store.column('invitations', 'id', `inviterId = ? AND ${today}`, accountId, dayAgo).length +
    store.column('reviews', 'id', `ownerId = ? AND ${reviewsToday}`, accountId, dayAgo).length +
    store.column('memberships', 'id', broughtByCopies, dayAgo, accountId, accountId).length
  const { invitationsPerDay } = services
  if (count > 0 && sent + count > invitationsPerDay)
    throw new Refusal('too-many-tries', [
      'You can invite %1 people a day. A link invites any number.',
      String(invitationsPerDay),
    ])
}

function send({ services, store }: Context, writer: AccountRow, invitation: InvitationRow): void {
  const [inviter, title] = [inMail(writer.name), inMail(invitationTitle(store, invitation))]
  const edition = editionNames[services.edition]
  const link = `${services.linkUrl}/invites/${invitation.token}`
  const { say } = wordsFor(store, invitation.email!, writer)
  const team = invitation.teamId ? store.find('teams', invitation.teamId) : undefined
  const mailId = services.mailer.send({
    to: invitation.email!,
    subject: say('%1 invites you to "%2"', inviter, title),
    text: say(
      team?.settings.classroom
        ? '%1 invites you to join "%2" in %3.\n\n%4\n\nIf you have no account yet, the one that you make by this link belongs to "%2", whose teachers manage it.'
        : team
          ? '%1 invites you to join "%2" in %3.\n\n%4\n\nIf you have no account yet, the one that you make by this link belongs to "%2", whose administrators manage it.'
          : '%1 invites you to work on "%2" in %3.\n\n%4',
      inviter,
      title,
      edition,
      link,
    ),
  })
  store.update('invitations', invitation.id, { mailId })
}

/** Emails leave in the name of people who have shown that they have the address they signed up with; others' wait. */
export function sendInvitation(context: Context, invitation: InvitationRow): void {
  const { account, store } = context
  if (account.confirmedAt === undefined) store.update('invitations', invitation.id, { letterWaits: 1 })
  else send(context, account, invitation)
}

const waiting = 'inviterId = ? AND letterWaits = 1 AND revokedAt IS NULL'

/** The sender's address is confirmed now. */
export function sendWaitingMails(context: Context, account: AccountRow): void {
  const { store } = context
  for (const invitation of store.list('invitations', waiting, account.id)) {
    store.update('invitations', invitation.id, { letterWaits: undefined })
    send(context, account, invitation)
  }
}

/** Somebody else had written them. */
export function dropWaitingMails({ store }: Context, { id }: AccountRow): void {
  for (const invitationId of store.column('invitations', 'id', waiting, id))
    store.update('invitations', invitationId, { revokedAt: Date.now() })
}
