import type { HunkKind } from '#domain/compare'
import type { Id } from '#domain/ids'

/**
 * What becomes of a change of the copy: `keep` takes it, `drop` leaves it, and where both wordings are to stay, `alt`
 * keeps the copy's as an alternate of the main draft's, `alt-master` the other way round.
 */
export type MergeAction = 'keep' | 'drop' | 'alt' | 'alt-master'

export interface MergeDecision {
  /** A paragraph's id or a section's key. */
  target: string
  kind: HunkKind
  /** None: it was taken back. */
  action?: MergeAction
  /** The copy's change that it was made on. */
  changeId: number
}

/** What becomes of changes that nobody decided on. */
export interface MergeResolution {
  /** Of those that the main draft changed too. */
  conflict: MergeAction
  other: MergeAction
}

/** The two settings as people choose them. */
export function mergeResolution(method: 'accept' | 'drop', keepConflicts: boolean): MergeResolution {
  if (method === 'accept') return { other: 'keep', conflict: keepConflicts ? 'alt-master' : 'keep' }
  return { other: 'drop', conflict: keepConflicts ? 'alt' : 'drop' }
}

/** What has been decided after these decisions, too; those that were taken back are gone. */
export function withDecisions(known: readonly MergeDecision[], made: readonly MergeDecision[]): MergeDecision[] {
  const all = new Map([...known, ...made].map((decision) => [`${decision.kind} ${decision.target}`, decision]))
  return [...all.values()].filter(({ action }) => action)
}

/** Finds what was decided. */
export class Decisions {
  private readonly actions = new Map<string, MergeAction>()

  constructor(decisions: Iterable<Pick<MergeDecision, 'target' | 'kind' | 'action'>> = []) {
    for (const { target, kind, action } of decisions) if (action) this.actions.set(`${kind} ${target}`, action)
  }

  of(target: Id, kind: HunkKind): MergeAction | undefined {
    return this.actions.get(`${kind} ${target}`)
  }

  /** The decision on whichever of these kinds has one. */
  ofAny(target: Id, kinds: readonly HunkKind[]): MergeAction | undefined {
    for (const kind of kinds) {
      const action = this.of(target, kind)
      if (action) return action
    }
    return undefined
  }
}
