import { event, view } from '#page/core'
import { UiCollaboratorStack, UiKitButton } from '#page/kit'

const mostFaces = 4

/** Who writes along, those who are here nearest, and the way to ask somebody in. */
export const Collaborators = view('workspace/collaborators', (_props, { subscribe, translate }) => {
  const scriptId = subscribe('current-script-id')
  const here = new Set(subscribe('other-participants').map(({ accountId }) => accountId))
  // A copy is shared with some of them only.
  const all = scriptId && subscribe('current-draft')?.mainDraft ? subscribe('people-of-script', scriptId) : []
  const away = all.filter((id) => !here.has(id) && id !== subscribe('current-account')?.id)
  const people = [...away, ...here].map((id) => ({ ...subscribe('account-by-id', id), id, online: here.has(id) }))
  return (
    <>
      <span className="tw:mr-1 tw:ml-2 tw:[--stack-ground:var(--container)]">
        <UiCollaboratorStack people={people} max={mostFaces} />
      </span>
      <UiKitButton
        variant="quiet"
        size="sm"
        icon="phosphor/user-plus"
        tooltip={translate('nav-bar.collaborators', 'Manage collaborators...')}
        event={event('open-share-dialog', {})}
      />
    </>
  )
})
