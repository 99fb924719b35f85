import type { Id } from '#domain/ids'

declare module '#page/core' {
  interface Events {
    'set-script-status': { scriptId: Id; status?: string }
  }
}
