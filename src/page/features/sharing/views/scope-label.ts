import type { ViewContext } from '#page/core'
import type { Invitation, Membership } from '#protocol'

/** What somebody has a share in, as the line under their name says it. */
export function scopeLabel({ subscribe, translate }: ViewContext, shared: Membership | Invitation): string {
  if ('teamId' in shared) return translate('share.team', 'Team')
  if ('projectId' in shared) return translate('share.project', 'Project')
  if ('draftId' in shared) return subscribe('draft-info', shared.draftId)?.name || translate('share.draft', 'Draft')
  const script = subscribe('known-script', shared.scriptId)
  return script?.settings.schedule ? translate('share.schedule', 'Schedule') : translate('share.script', 'Script')
}
