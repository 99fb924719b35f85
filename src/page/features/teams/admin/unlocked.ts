import type { ViewContext } from '#page/core'
import { useClock } from '#page/kit'
import { isUnlocked } from './subscriptions'

const minute = 60_000

/** Whether accounts can be released and deleted now. */
export const useUnlocked = ({ subscribe }: ViewContext): boolean =>
  isUnlocked(subscribe('desk-data'), useClock(minute / 4))
