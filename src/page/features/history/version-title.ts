import { formatDatePlain } from '#page/kit'
import type { Snapshot } from '#protocol'

/** The words for a version without a name. */
export const versionTitle = ({ description, createdAt }: Snapshot): string => description || formatDatePlain(createdAt)
