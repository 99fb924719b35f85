import { roleAtLeast } from '#domain/roles'
import { view } from '#page/core'
import { modalTitleId, UiDialogContent } from '#page/kit'
import { CollaboratorRow } from './collaborator-row'
import { HiddenCopy } from './hidden-copy'
import { InviteForms } from './invite-forms'
import { InviteRow } from './invite-row'

/** Who shares a work; those who manage it invite others and say what they may do. */
export const ShareDialog = view('editor.components.share/dialog', (_props, { subscribe, translate }) => {
  const target = subscribe('share-target')
  if (!target) return null
  const { invitationIds = [], hiddenForIds = [] } = subscribe('members', target.kind, target.id) ?? {}
  const manager = roleAtLeast(subscribe('share-role'), 'admin')
  const labels = {
    project: translate('share.project', 'Project'),
    script: target.schedule ? translate('share.schedule', 'Schedule') : translate('share.script', 'Script'),
    draft: translate('share.draft', 'Draft'),
  }
  return (
    <UiDialogContent
      id="share-modal"
      titleId={modalTitleId}
      title={translate('share.title', 'Share %1', [labels[target.kind]])}
      description={<span className="tw:written">{target.title}</span>}
      bodyClassName="tw:flex tw:min-h-80 tw:flex-col tw:gap-4"
      buttons={[{ label: translate('share.done', 'Done'), event: ['close-modal'] }]}
    >
      {manager && <InviteForms />}
      {target.kind === 'draft' && <HiddenCopy draftId={target.id} membershipIds={hiddenForIds} manager={manager} />}
      <ul>
        {manager && invitationIds.map((id) => <InviteRow key={id} invitationId={id} />)}
        {subscribe('shares-by-person', target.kind, target.id).map(([id, others]) => (
          <CollaboratorRow key={id} membershipId={id} others={others} manager={manager} />
        ))}
      </ul>
    </UiDialogContent>
  )
})
