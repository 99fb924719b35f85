import { newId, type Time } from '#domain/ids'
import {
  type AppEvent,
  type Dispatch,
  defineEffects,
  event,
  logger,
  type Topic,
  takeFreeName,
  takeName,
  whenQuiet,
} from '#page/core'

const log = logger('topic-lead')

declare module '#page/core' {
  interface Components {
    topicLead: TopicLead
  }
  interface Effects {
    /** This window alone works on the named document from now on; the event follows once the others have let go. */
    leadTopic: { name: string; onSuccess: AppEvent }
    /** The same for documents that no window has open; nothing follows for the others. */
    leadFreeTopics: readonly { name: string; onSuccess: AppEvent }[]
    yieldTopic: { name: string }
    /** Says something to the other windows that have a document open. */
    tellWindows: WindowMessage
  }
  interface Events {
    /** Another window has opened the document, and waits until this one has stored what is unsent. */
    'step-back': { name: string }
    /** Another window couldn't wait: it has gone on from what lay on the disk. */
    'leader-changed': { name: string }
  }
}

/** `work-arrived`: the server has all that was unsent of the document, and the disk says so. */
export type WindowMessage = readonly [kind: 'force-desk' | 'work-arrived', params: { topic: Topic }]

type Notice = readonly [
  kind: 'new-leader' | 'changed-leader' | WindowMessage[0],
  params: { sender: string; time?: Time; topic?: Topic },
]

/** A window that is frozen or broken doesn't keep the document from the others. */
const patience = 4_000
/** Whoever hears so late that he is asked to step back may be too late. */
const lateAfter = 3_000

interface Lead {
  channel: BroadcastChannel
  release: () => void
}

/**
 * Windows of one browser share a disk, and on it one place for a document's unsent work. So one window at a time has a
 * document open: a new one announces itself, and goes on when the others have stored theirs.
 */
export class TopicLead {
  readonly #instance = newId()
  readonly #wanted = new Set<string>()
  readonly #leads = new Map<string, Lead>()

  constructor(
    private readonly dispatch: Dispatch,
    /** Ends when everything is on the disk that was to be written. */
    private readonly stored: () => Promise<unknown>,
    /** Nothing where there are no other windows. */
    private readonly openChannel: ((name: string) => BroadcastChannel) | undefined,
  ) {}

  async take(name: string): Promise<void> {
    if (this.#leads.has(name) || !this.openChannel) return
    this.#wanted.add(name)
    const channel = this.#listen(name, this.openChannel)
    this.#post(channel, ['new-leader', { sender: this.#instance, time: Date.now() }])
    const release = await takeName(name, patience)
    this.#leads.set(name, { channel, release })
    if (this.#wanted.has(name)) this.#post(channel, ['changed-leader', { sender: this.#instance }])
    else await this.yield(name)
  }

  /** Whether no window had it open. */
  async takeFree(name: string): Promise<boolean> {
    const { openChannel } = this
    if (!openChannel) return true
    // A long script is read next, and nobody who is writing should notice.
    if (typeof window !== 'undefined') await new Promise<void>(whenQuiet)
    if (this.#leads.has(name)) return false
    const release = await takeFreeName(name)
    if (!release) return false
    if (this.#wanted.has(name)) {
      release()
      return false
    }
    this.#wanted.add(name)
    this.#leads.set(name, { channel: this.#listen(name, openChannel), release })
    return true
  }

  async yield(name: string): Promise<void> {
    this.#wanted.delete(name)
    const lead = this.#leads.get(name)
    if (!lead) return
    this.#leads.delete(name)
    lead.channel.onmessage = null
    await this.#written()
    lead.channel.close()
    lead.release()
  }

  #listen(name: string, openChannel: (name: string) => BroadcastChannel): BroadcastChannel {
    const channel = openChannel(name)
    channel.onmessage = ({ data }: MessageEvent<Notice>) => this.#receive(name, data)
    return channel
  }

  /** The event that leads here may also bring the last write. */
  async #written(): Promise<void> {
    await Promise.resolve()
    await this.stored()
  }

  async send([kind, params]: WindowMessage): Promise<void> {
    const lead = this.#leads.get(params.topic[1] ?? '')
    if (!lead) return
    await this.#written()
    this.#post(lead.channel, [kind, { ...params, sender: this.#instance }])
  }

  #post(channel: BroadcastChannel, notice: Notice): void {
    try {
      channel.postMessage(notice)
    } catch (error) {
      log.warn('the other windows were not reached', notice, error)
    }
  }

  #receive(name: string, [kind, { sender, time = 0 }]: Notice): void {
    if (sender === this.#instance) return
    const leads = this.#leads.has(name)
    switch (kind) {
      case 'new-leader':
        this.dispatch(event(leads && Date.now() - time > lateAfter ? 'leader-changed' : 'step-back', { name }))
        break
      case 'changed-leader':
        // Whoever still waits for the document gets it next.
        if (leads) this.dispatch(event('leader-changed', { name }))
        break
      case 'force-desk':
        this.dispatch(event('switch-topic', { topic: ['desk'] }))
        break
      case 'work-arrived':
        break
      default:
        log.warn(`unknown message '${kind}'`)
    }
  }
}

export const effects = defineEffects({
  leadTopic: ({ components, dispatch }, { name, onSuccess }) =>
    void components.topicLead.take(name).then(() => dispatch(onSuccess)),
  leadFreeTopics: ({ components, dispatch }, topics) => {
    for (const { name, onSuccess } of topics)
      void components.topicLead.takeFree(name).then((isLed) => isLed && dispatch(onSuccess))
  },
  yieldTopic: ({ components }, { name }) => void components.topicLead.yield(name),
  tellWindows: ({ components }, message) => void components.topicLead.send(message),
})
