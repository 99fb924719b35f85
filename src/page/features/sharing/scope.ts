import type { Scope } from '#protocol'
import type { ShareTarget } from './types'

/** A project, a script or a draft, as the server wants it named. */
export const scopeOf = ({ kind, id }: Pick<ShareTarget, 'kind' | 'id'>): Scope => {
  if (kind === 'project') return { projectId: id }
  return kind === 'script' ? { scriptId: id } : { draftId: id }
}
