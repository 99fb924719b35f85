import type { CnConfig } from './config'
import { getDefaultCnConfig } from './default-config'

/** By which the kit merges: only its own classes, those with the prefix. After a change run `write-tables.mjs`. */
export const kitConfig: CnConfig = { ...getDefaultCnConfig(), prefix: 'tw' }
