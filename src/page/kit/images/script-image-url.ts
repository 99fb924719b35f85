/*
 * Builds a picture's address; a slash in `imageKey` becomes `%2F`.
 */
import type { Id } from '#domain/ids'

export const scriptImageUrl = (filesUrl: string | undefined, scriptId: Id, imageKey: string): string =>
  `${filesUrl ?? ''}/images/scripts/${scriptId}/${encodeURIComponent(imageKey)}`
