import type { Subscribe } from '#page/core'
import type { DesignerWork, LayoutStep } from './types'

type Stack = 'undo' | 'redo'

/** How much of the schedule could be taken back, or done again. */
export const documentSteps = (read: Subscribe, stack: Stack): number => read('undo-stacks')?.[stack]?.length ?? 0

/**
 * The page and the schedule are changed in turn, and each has its own steps. The next one to take back is that of the
 * schedule, as long as that has more of them than when the page was changed last.
 */
export function nextStep(read: Subscribe, work: DesignerWork, stack: Stack): 'document' | LayoutStep | undefined {
  const step = (stack === 'undo' ? work.past : work.future).at(-1)
  const before = step?.documentSteps ?? work.documentSteps[stack]
  return documentSteps(read, stack) > before ? 'document' : step
}
