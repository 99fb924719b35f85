import type { Participant } from '#protocol'

declare module '#page/core' {
  interface Subscriptions {
    participants: () => readonly Participant[] | undefined
    /** Who else has the document open, each once. */
    'other-participants': () => readonly Participant[]
  }
}
