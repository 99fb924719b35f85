/*
 * Shows who has a share in the current target and, to those with at least the admin role, the
 * forms and rows for inviting others. The target comes from a subscription, and its kind and id
 * then select the members, the open invitations and the shares. Links are listed under the link
 * form, e-mail invitations above the collaborators. An invisible helper compares the memberships
 * known on the page with the fetched list and has that list fetched again when somebody is missing
 * from it.
 */
import { useEffect } from 'react'
import { roleAtLeast } from '#domain/roles'
import { event, view } from '#page/core'
import { InTime, UiAlert, UiDetailsDialog, UiKitButton } from '#page/kit'
import { remoteQuery } from '#protocol'
import { scopeOf } from '../scope'
import type { ShareTarget } from '../types'
import { CollaboratorRow } from './collaborator-row'
import { HiddenCopy } from './hidden-copy'
import { InviteRow } from './invite-row'
import { LinkForm } from './link-form'
import { MailForm } from './mail-form'

/** Somebody who accepts while the list is open takes the place of their invitation. */
const LateComers = view<{ target: ShareTarget }>('sharing/late-comers', ({ target }, context) => {
  const { subscribe, dispatch } = context
  const scope = scopeOf(target)
  // Undefined until the list is there. The filter then finds nobody, so no second fetch is started
  // on top of the first.
  const listed = subscribe('members', target.kind, target.id)?.membershipIds
  // Counts the shares that still hold, match the target in each key of its scope and are absent
  // from the list.
  const unlisted = Object.values(subscribe('memberships') ?? {}).filter(
    (share) =>
      listed &&
      share &&
      share.removedAt === undefined &&
      !listed.includes(share.id) &&
      Object.entries(scope).every(([place, id]) => share[place as keyof typeof share] === id),
  ).length
  // Depends on the count alone, so other redraws don't fetch again. When somebody accepts it goes
  // from 0 to 1 and fetches; once the new list has them it is back at 0, ready for the next. A
  // count above 0 means that a list is already loaded, hence force.
  useEffect(() => {
    if (unlisted > 0) dispatch(event('remote-query-fetch', { ...remoteQuery('members', scope), force: true }))
  }, [unlisted])
  return null
})

/** Whoever shares a schedule may mean the film. */
const ScriptsToo = view('sharing/scripts-too', (_props, { subscribe, translate }) => {
  const projectId = subscribe('current-project-id')
  if (projectId === undefined) return null
  // The button is offered only to somebody who has a role in the project; others see the note
  // alone.
  return (
    <UiAlert
      role="note"
      title={translate('share.scripts-too', 'Want to share the scripts too?')}
      label={translate(
        'share.schedule-alone',
        'Inviting someone here shares only the schedule, not the scripts. To share both, invite them to the project instead.',
      )}
      action={
        subscribe('project-by-id', projectId)?.role && (
          <UiKitButton
            size="sm"
            variant="outline"
            label={translate('share.share-project', 'Share project...')}
            event={event('open-share-dialog', { projectId })}
          />
        )
      }
    />
  )
})

/** Who shares a work; those who manage it invite others and say what they may do. */
export const ShareDialog = view('sharing/share-dialog', (_props, { subscribe, translate }) => {
  const target = subscribe('share-target')
  if (!target) return null
  const { hiddenForIds = [] } = subscribe('members', target.kind, target.id) ?? {}
  const invitationIds = subscribe('open-invitations', target.kind, target.id)
  const shares = subscribe('shares-by-person', target.kind, target.id)
  // Others get neither the forms nor the invitations, only the collaborators and, for a draft, the
  // part about hidden copies.
  const manager = roleAtLeast(subscribe('share-role'), 'admin')
  // An invitation that can't be found counts as a link, which does no harm to the list, as its row
  // draws nothing.
  const isByMail = (id: string) => subscribe('invitation', id)?.email !== undefined
  // Only a script can be called a schedule here; projects and drafts keep their names whatever the
  // target says.
  const labels = {
    project: translate('share.project', 'Project'),
    script: target.schedule ? translate('share.schedule', 'Schedule') : translate('share.script', 'Script'),
    draft: translate('share.draft', 'Draft'),
  }
  const rows = (ids: readonly string[]) => ids.map((id) => <InviteRow key={id} invitationId={id} />)
  return (
    <UiDetailsDialog
      title={translate('share.title', 'Share %1', [labels[target.kind]])}
      subtitle={<span className="tw:written">{target.title}</span>}
    >
      <div id="share-modal" className="tw:flex tw:flex-col tw:gap-5">
        <LateComers target={target} />
        {manager && (
          <>
            {target.schedule && <ScriptsToo />}
            <div className="tw:flex tw:flex-col">
              <LinkForm />
              <ul className="tw:mt-2 tw:empty:hidden">{rows(invitationIds.filter((id) => !isByMail(id)))}</ul>
            </div>
            <MailForm />
          </>
        )}
        {target.kind === 'draft' && <HiddenCopy draftId={target.id} membershipIds={hiddenForIds} manager={manager} />}
        <ul>
          {manager && rows(invitationIds.filter(isByMail))}
          {shares.length > 0 && (
            <InTime items={shares}>
              {(drawn) =>
                drawn.map(([id, others]) => (
                  <CollaboratorRow key={id} membershipId={id} others={others} manager={manager} />
                ))
              }
            </InTime>
          )}
        </ul>
      </div>
    </UiDetailsDialog>
  )
})
