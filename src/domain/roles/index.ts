import type { Id, Time } from '#domain/ids'

/** What people may do with a work, the strongest first; each may all that the later ones may. */
export const roles = ['owner', 'admin', 'author', 'comment', 'readonly'] as const
export type Role = (typeof roles)[number]

/** Owner over admin, author, comment and readonly. Somebody without a role, or with an unknown one, may nothing. */
export function roleAtLeast(role: string | undefined, wanted: Role): boolean {
  const rank = roles.indexOf(role as Role)
  return rank >= 0 && rank <= roles.indexOf(wanted)
}

/** As much of a membership as decides; exactly one of the three ids is set. */
interface Member {
  role: Role
  projectId?: Id
  scriptId?: Id
  draftId?: Id
  removedAt?: Time
}

/**
 * Of one account's memberships the one that decides what it may do: the strongest that reaches the target, that of the
 * project before that of the script. One on the very draft wins, whatever its role.
 */
export function effectiveMembership<T extends Member>(
  memberships: readonly T[],
  target: 'project' | 'script' | 'draft',
  draftId?: Id,
): T | undefined {
  const valid = memberships.filter(({ removedAt }) => removedAt === undefined)
  const onDraft = draftId && valid.find((membership) => membership.draftId === draftId)
  if (onDraft) return onDraft
  const reaching = [
    ...valid.filter(({ projectId }) => projectId),
    ...valid.filter(({ scriptId }) => scriptId && target !== 'project'),
    ...valid.filter((membership) => membership.draftId && target === 'draft'),
  ]
  return roles.map((role) => reaching.find((membership) => membership.role === role)).find((found) => found)
}
