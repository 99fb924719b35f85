import { tuple } from '#protocol/shape'
import { query } from '../call'
import { writingStreaks } from '../writing-days'

export const goalQueries = [
  query('writing-month', tuple(), (context) => ({
    days: [],
    streaks: writingStreaks(context),
    achievements: {},
    achievementOrder: [],
  })),
]
