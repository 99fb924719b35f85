import type { Id } from '#domain/ids'

declare module '#page/core' {
  interface Events {
    'open-settings': { page?: string; projectId?: Id; open?: boolean }
    'show-settings-page': { page: string; subSection?: string }
  }
}
