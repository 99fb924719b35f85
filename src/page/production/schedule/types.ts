import type { Paragraph } from '#domain/document'
import type { NoParams } from '#page/core'

declare module '#domain/document/types' {
  interface Paragraph {
    /** Of a schedule's boards: the name. */
    label?: RichText
  }
}

declare module '#page/core' {
  interface Events {
    /** A schedule was loaded. */
    'open-schedule': NoParams
    /** A new board, behind the others. */
    'create-schedule-version': { name: string }
  }
  interface Subscriptions {
    'schedule-boards': () => readonly Paragraph[]
  }
}
