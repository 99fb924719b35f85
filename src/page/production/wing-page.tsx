import type { ComponentType } from 'react'
import { event } from '#page/core'
import { wingView } from '#page/kit'

/** What other rooms show of this wing. */
export const wingPage = (load: () => Promise<ComponentType>): ComponentType => wingView(event('open-schedule'), load)
