/*
 * Lays out what can be done with one organization: create a membership group, create a team or
 * classroom, and look after the admins. Both creation forms are the same component, told apart by
 * the group flag, and keep their drafts in the shared 'team-admin' form state. Submitting sends
 * just the organization and the flag; the event handler reads the name from that state itself.
 * Buttons learn from the request state whether something is still loading, so the request keys
 * here have to match those used by the handlers.
 */
import type { FormEvent } from 'react'
import { event, type ParamsOf, view } from '#page/core'
import { UiDropdown, UiKitButton, UiTextField } from '#page/kit'
import { longestName, type Organization } from '#protocol'
import { EmailArea } from './email-area'
import { createTeamKey } from './team-events'

const heading = 'tw:text-base tw:leading-6 tw:font-semibold'

interface CreateTeamProps {
  organizationId: string
  /**
   * Left out, it means a team. The flag selects the draft field, the element id and the request
   * key, which keeps the two forms on one page apart.
   */
  group?: boolean
  title: string
  text?: string
  placeholder: string
  button: string
}

const CreateTeam = view<CreateTeamProps>('teams/create-team', (props, { subscribe, dispatch }) => {
  const { organizationId, group = false, title, text, placeholder, button } = props
  // For a group in organization 'o1' the path is ['groupNames', 'o1'], so drafts are kept per kind
  // and per organization. The event handlers read and clear the name at the same path; a change
  // here has to be made there too.
  const field = [group ? 'groupNames' : 'teamNames', organizationId]
  const name = (subscribe('form-field', 'team-admin', field) as string | undefined) ?? ''
  // Groups and teams have separate keys, so a group being created doesn't block the form for a
  // team.
  const creating = subscribe('request-state', createTeamKey(group))?.loading === true
  // A name of nothing but spaces counts as none, in agreement with the handler, which trims before
  // it decides.
  const disabled = creating || name.trim() === ''
  const submit = (formEvent: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    formEvent.preventDefault()
    // The condition is checked again so that submitting doesn't depend on how the button treats
    // its disabled state.
    if (!disabled) dispatch(event('create-organization-team', { organizationId, group }))
  }
  // The field stays editable during a request, so the next name can be typed already. If the field
  // is empty while the request is loading, the button is disabled but shows no progress.
  return (
    <form onSubmit={submit} className="tw:flex tw:flex-col tw:gap-1">
      <h3 className={heading}>{title}</h3>
      {text && <p className="tw:max-w-120 tw:text-muted-foreground tw:text-pretty">{text}</p>}
      <div className="tw:mt-2 tw:flex tw:gap-2">
        <UiTextField
          id={`organization-${group ? 'group' : 'team'}-name-${organizationId}`}
          className="tw:max-w-80"
          aria-label={placeholder}
          placeholder={placeholder}
          autoComplete="off"
          maxLength={longestName}
          value={name}
          onChange={(value) =>
            dispatch(
              event('set-form-field', { form: 'team-admin', field, value } as unknown as ParamsOf<'set-form-field'>),
            )
          }
        />
        <UiKitButton variant="outline" submit label={button} disabled={disabled} loading={creating && name !== ''} />
      </div>
    </form>
  )
})

type Admin = Organization['admins'][number]

/**
 * Removing takes two steps: the menu item only opens a prompt, and the removal event travels
 * inside it as okEvent. Nothing is sent to the server until the prompt is confirmed.
 */
const AdminRow = view<{ organizationId: string; admin: Admin }>('teams/admin-row', (props, context) => {
  const { organizationId, admin } = props
  const { email, name } = admin
  const { subscribe, translate } = context
  // Case is ignored, so an address written with a capital in one place still matches. As long as
  // the account is unknown the left side is undefined, and no row is marked as the user's own.
  const isOwn = subscribe('current-account')?.email.toLowerCase() === email.toLowerCase()
  // The rows watch one common request state, so while a removal is loading, Remove is disabled for
  // the other admins as well.
  return (
    <li className="tw:flex tw:min-h-8 tw:items-center tw:gap-2">
      {name ? (
        <b className="tw:truncate tw:font-medium" title={email}>
          {name}
        </b>
      ) : (
        <span className="tw:written tw:truncate tw:text-sm">{email}</span>
      )}
      {isOwn && <span className="tw:text-faint-foreground">{translate('teams.you', 'You')}</span>}
      <span className="tw:ml-auto">
        <UiDropdown
          tooltip={translate('teams.member-actions', 'Actions for %1', [name ?? email])}
          align="end"
          items={[
            {
              label: translate('teams.remove-admin', 'Remove'),
              disabled: subscribe('request-state', 'remove-organization-admin')?.loading === true,
              event: event('open-prompt', {
                message: translate(
                  'teams.remove-admin-sure',
                  'Removing this admin revokes their access to manage this organization.',
                ),
                okLabel: translate('teams.remove-admin', 'Remove'),
                okEvent: event('remove-organization-admin', { organizationId, email }),
              }),
            },
          ]}
        />
      </span>
    </li>
  )
})

/** New teams and groups, and who may make them. */
export const OrganizationPage = view<{ organization: Organization }>('teams/organization-page', (props, context) => {
  const { id: organizationId, kind, admins } = props.organization
  const { subscribe, translate } = context
  // Only the wording depends on this. Schools send the same events as other organizations, and any
  // kind other than 'school' gets the general texts.
  const isSchool = kind === 'school'
  const createTeam = isSchool
    ? translate('teams.create-classroom', 'Create Classroom')
    : translate('teams.create-team', 'Create Team')
  // Admin rows are keyed by email, so an address should occur once in the list. The email area
  // gets the organization's id because 'add-organization-admins' looks up the typed addresses
  // under that id; the event itself carries no addresses.
  return (
    <div className="tw:flex tw:flex-col tw:gap-8 tw:overflow-y-auto tw:px-8 tw:py-4 tw:max-md:px-4 tw:@3xl:flex-row">
      <div className="tw:flex tw:flex-col tw:gap-8 tw:@3xl:w-125 tw:@3xl:shrink">
        <CreateTeam
          group
          organizationId={organizationId}
          title={translate('teams.create-group-title', 'Create Membership Group')}
          text={
            isSchool
              ? translate(
                  'teams.group-text-school',
                  'Groups are meant for onboarding and managing accounts together. Users can be added to classrooms later.',
                )
              : translate(
                  'teams.group-text',
                  'Groups are meant for onboarding and managing accounts together. Members can be added to teams later.',
                )
          }
          placeholder={translate('teams.group-name', 'Group name')}
          button={translate('teams.create-group', 'Create Group')}
        />
        <CreateTeam
          organizationId={organizationId}
          title={createTeam}
          placeholder={
            isSchool ? translate('teams.classroom-name', 'Classroom name') : translate('teams.team-name', 'Team name')
          }
          button={createTeam}
        />
      </div>
      <section className="tw:flex tw:w-81 tw:max-w-full tw:flex-col tw:gap-3">
        <h3 className={heading}>
          {isSchool
            ? translate('teams.school-admins', 'School Admins')
            : translate('teams.organization-admins', 'Organization Admins')}
        </h3>
        {admins.length === 0 ? (
          <p className="tw:text-muted-foreground">{translate('teams.no-admins', 'No admins')}</p>
        ) : (
          <ul>
            {admins.map((admin) => (
              <AdminRow key={admin.email} organizationId={organizationId} admin={admin} />
            ))}
          </ul>
        )}
        <EmailArea
          id={organizationId}
          elementId={`organization-admin-email-${organizationId}`}
          variant="outline"
          disabled={subscribe('request-state', 'add-organization-admins')?.loading === true}
          submit={{
            label: translate('teams.add-admins', 'Add admins'),
            event: event('add-organization-admins', { organizationId }),
          }}
        />
      </section>
    </div>
  )
})
