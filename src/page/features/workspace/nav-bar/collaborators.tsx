import { event, view } from '#page/core'
import { UiCollaboratorStack, UiKitButton } from '#page/kit'

const mostFaces = 4

/** Who else is here, and the way to ask somebody in. */
export const Collaborators = view('workspace/collaborators', (_props, { subscribe, translate }) => {
  const people = subscribe('other-participants').map(({ accountId }) => ({
    ...subscribe('account-by-id', accountId),
    id: accountId,
  }))
  return (
    <>
      <span className="tw:mr-1 tw:ml-2 tw:[--stack-ground:var(--container)]">
        <UiCollaboratorStack people={people} max={mostFaces} />
      </span>
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/plus"
        tooltip={translate('nav-bar.collaborators', 'Manage Collaborators...')}
        event={event('open-share-dialog', {})}
      />
    </>
  )
})
