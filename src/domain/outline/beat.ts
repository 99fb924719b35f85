import type { Id } from '#domain/ids'

declare module '#domain/document/types' {
  interface Paragraph {
    /** Of beats, by the key of one of the project's statuses. */
    status?: string
    /** Accounts that work on a beat. */
    assignees?: readonly Id[]
    /** What a beat does for the structure of the story. A beat that has such a role is a key beat. */
    role?: string
  }
}
