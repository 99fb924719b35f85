import { useClock } from '#page/kit'

const minute = 60_000

/** Whether nothing is to be heard at present. */
export const useMuted = (until: number | undefined) => useClock(minute) < (until ?? 0)
