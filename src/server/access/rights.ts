import type { Role } from '#domain/roles'
import type { Id, Topic, Version } from '#protocol'
import type { Context } from '../context'
import { forbidden, notFound, outdated, Refusal } from '../refusal'
import { draftFor, draftIdOf, projectFor, scriptFor } from './works'

// What a call names as its `right`. Each answers the record that it looked at.

export const anyone = (): undefined => undefined

export const signedIn = (context: Context) => context.account

/** Guests have the one document that they were invited to, and make nothing of their own. */
export function member(context: Context) {
  const { account } = context
  if (account.info.guest) throw forbidden('You are a guest here. Create a free account to do this.')
  return account
}

/** The sensitive settings were opened by a fresh proof of identity, and that was not long ago. */
export function unlocked(context: Context) {
  const { account } = context
  const { session } = context.visitor
  if (!session?.unlockedUntil || session.unlockedUntil < Date.now()) {
    throw new Refusal('locked', 'Please confirm who you are first.')
  }
  return account
}

export const onScript =
  (role: Role) =>
  ({ store, accountId }: Context, { scriptId }: { scriptId: Id }) =>
    scriptFor(store, accountId, scriptId, role)

export const onProject =
  (role: Role) =>
  ({ store, accountId }: Context, { projectId }: { projectId: Id }) =>
    projectFor(store, accountId, projectId, role)

export const onDraft =
  (role: Role) =>
  ({ store, accountId }: Context, { draftId }: { draftId: Id }) =>
    draftFor(store, accountId, draftId, role)

/** The same for what somebody makes of a draft for themselves, which guests don't. */
export const memberOnDraft = (role: Role) => (context: Context, params: { draftId: Id }) => {
  member(context)
  return onDraft(role)(context, params)
}

/** What lets people into the account for good is set up by whoever has shown that its address is theirs. */
export function confirmed(context: Context) {
  const account = unlocked(context)
  if (account.confirmedAt === undefined) throw forbidden('Please confirm your email address first.')
  return account
}

/** A topic that stands for a draft: the draft itself, or the merge of a copy. */
export const onTopic =
  (role: Role) =>
  ({ store, accountId }: Context, { topic }: { topic: Topic }) => {
    const [kind, draftId] = topic
    if ((kind !== 'drafts' && kind !== 'merge') || !draftId) throw notFound()
    return draftFor(store, accountId, draftId, role)
  }

/** Drafts that can be opened. A page that has an archived one open is sent to the desk, where it can be restored. */
export const openable = (role: Role) => (context: Context, params: { topic: Topic }) => {
  const found = onTopic(role)(context, params)
  const archived = found.draft.archivedAt !== undefined || found.script.archivedAt !== undefined
  const message = 'This document is archived. Restore it from the desk before opening it.'
  if (archived) throw new Refusal('forbidden', message, { topic: ['desk'] })
  return found
}

/** What a window can be present in: a draft, or a review of one, which whoever may read the draft may join. */
export const joinable =
  (role: Role) =>
  (context: Context, { topic }: { topic: Topic }) =>
    openable(role)(context, { topic: topic[0] === 'reviews' ? ['drafts', draftIdOf(topic) ?? ''] : topic })

/**
 * Whoever brings words of a version that was lost, since the data went back to an older copy, hears of that first: the draft
 * may have been lost as well, and then nobody knows it any more.
 */
export const knownVersion =
  (right: ReturnType<typeof openable>) => (context: Context, params: { topic: Topic; baseId: Version }) => {
    if (context.visitor.session && !context.store.knowsVersion(params.baseId)) throw outdated()
    return right(context, params)
  }

/** Drafts that changes may still go into. */
export const writable =
  (role: Role = 'author') =>
  (context: Context, params: { topic: Topic }) => {
    const found = openable(role)(context, params)
    if (found.draft.mergedAt !== undefined) throw forbidden('This copy has been merged.')
    return found
  }
