/*
 * Takes the open topic up again with the server, one step per run of `rejoin-topic`. A message in
 * flight comes first, then work that only this page knows of, and only a session without either
 * asks to resume from its `baseId`. A refusal comes back as `join-refused`, which forks, loads
 * anew, gives up or tries again later.
 */
import { type AppEvent, defineEvents, type EventContext, event, logger, type Topic } from '#page/core'
import type { TopicKind } from '#protocol'
import { faultPause, whenAgain } from './answers'
import { fork } from './forks'
import { sendOps } from './publishing'
import { localWork, mayLeave, withNextMessage } from './session'
import { isOfWriter, storeSession } from './stored-work'
import type { Refused } from './types'

const log = logger('sync')

declare module '#page/core' {
  interface Events {
    'join-refused': { topic: Topic } & Refused
  }
}

const joinedKinds: ReadonlySet<TopicKind> = new Set<TopicKind>(['drafts', 'reviews'])

/**
 * The way out for a session without a `baseId`: there is no version from which the server could
 * resume.
 */
const toDesk = ({ translate }: EventContext): AppEvent[] => [
  event('switch-topic', { topic: ['desk'] }),
  event('add-toast', { kind: 'warn', text: translate('sync.no-access', 'Error accessing script, try again.') }),
]

export const events = defineEvents({
  /** Takes the open topic up again where the server left it, beginning with what the server may not have. */
  'rejoin-topic': (context) => {
    const { db, now, newId } = context
    const { topic, syncSession, env, ui } = db
    const { writeToken, unconfirmed } = localWork(db)
    if (!joinedKinds.has(topic[0]) || !syncSession || !env.connected || db.sessionState.reauthPending) return undefined
    // The end of the write, or of the fork, comes back here.
    if (writeToken || ui.forked) return undefined
    const { baseId, inFlight, pending } = syncSession
    log.info('rejoining', { baseId, inFlight: inFlight?.id, pending: pending.length, unconfirmed })
    if (baseId === undefined)
      return { reportError: { kind: 'rejoin--no-base-id', data: { topic } }, dispatch: toDesk(context) }

    // The message keeps its id and is marked as resent. Where it may not leave yet, the session is
    // stored first.
    if (inFlight)
      return mayLeave(db, inFlight.id)
        ? sendOps(db, { ...inFlight, resend: true }, now)
        : storeSession(db, { ...syncSession, inFlight })
    // What only this page knows of joins first, and leaves as soon as the server has said what is new.
    if (unconfirmed && pending.length > 0) {
      return storeSession(db, withNextMessage(syncSession, newId(), topic))
    }
    // With nothing pending there is no message to make, so the local work just ends, and `rejoin`
    // asks for another run.
    if (unconfirmed) return { dispatchAfter: [event('end-local-work', { topic, rejoin: true })] }
    return {
      channelMessages: [
        {
          command: ['resume-topic', { topic, baseId }],
          onSuccess: event('topic-joined', {}),
          onFailure: event('join-refused', { topic }),
        },
      ],
    }
  },
  'join-refused': (context, { topic, error }) => {
    const { db } = context
    // Compares the arrays themselves, not their parts: a refusal counts only while the very topic
    // that was asked for is open.
    if (topic !== db.topic) return undefined
    if (error?.code === 'outdated')
      return topic[0] === 'drafts' && isOfWriter(db)
        ? fork(context, 'rejoin--lost-history', error)
        : {
            dispatch: [event('switch-topic', { topic, force: true, noOfflineCache: true }), event('look-through-disk')],
          }
    // Only `later` leads to another try, after `faultPause`; an answer other than `never` and
    // `later` changes nothing here.
    const again = whenAgain(error)
    if (again === 'never') return { dispatchAfter: [event('draft-load-failed', { topic, error })] }
    return again === 'later' ? { dispatch: [{ event: event('rejoin-topic'), delayMs: faultPause }] } : undefined
  },
})
