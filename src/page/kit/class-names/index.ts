import { createCn } from './create-cn'
import { getDefaultCnConfig } from './default-config'

export type { ClassName } from './create-cn'

/** One class list out of several; a later class takes the place of an earlier one that sets the same. */
export const cn = createCn({ config: { ...getDefaultCnConfig(), prefix: 'tw' }, cacheSize: 4000 })
