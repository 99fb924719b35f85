/*
 * Handles the events of team administration: opening and moving between places, shutting a team
 * down, and managing the admins and new teams of an organization. Handlers return state updates,
 * further events and backend requests instead of carrying them out, and a request names the events
 * that continue after success or failure. What the user typed is read from the form state when the
 * event is handled, not passed along by the views. As input can change while a request is
 * underway, the success handlers for added admins and created teams remove only what was dealt
 * with.
 */
import { type AppDb, type AppEvent, anyPlace, at, defineEvents, event, formState, set, setFields } from '#page/core'
import type { RequestKey } from '#page/sync'
import { remoteQuery } from '#protocol'
import { splitAddresses } from '../addresses'
import { adminsAddedMessage } from '../messages'
import { keepAddresses, typedAddresses } from '../typed-addresses'
import { done, withoutAdded } from './member-events'

/**
 * Further parts lead below the field: admin('teamNames', 'o1') points to the draft of a team name
 * for organization 'o1'.
 */
const admin = (field: string, ...rest: string[]) => anyPlace(['ui', 'forms', 'team-admin', field, ...rest])
const shutdown = (fields: object) => setFields(at('ui', 'forms', 'team-shutdown'), fields)

/** Whoever makes a group and a team doesn't wait for the first to be there. */
export const createTeamKey = (group = false): RequestKey =>
  group ? 'create-organization-team group' : 'create-organization-team'

/**
 * Gives the draft without surrounding spaces. The result is undefined if nothing was ever typed
 * and empty for a blank field, and the creating handler treats the two alike. It is also used
 * after success, to see whether the field still holds the name that was sent.
 */
function typedName(db: AppDb, organizationId: string, group = false): string | undefined {
  const { groupNames, teamNames } = formState(db, 'team-admin')
  return (group ? groupNames : teamNames)?.[organizationId]?.trim()
}

/** A reload leads back to what is open. */
const inAddress = (id?: string): AppEvent =>
  event('set-url-query', {
    key: 'settings',
    value: id === undefined ? undefined : ['teams', id].filter(Boolean).join('/'),
  })

const reloadTeams: AppEvent = event('remote-query-fetch', { ...remoteQuery('account-teams'), force: true })

/** An email to somebody in it may have come back meanwhile. */
const reloadTeam = ({ teams }: AppDb, id = ''): AppEvent[] =>
  teams?.[id] ? [event('remote-query-fetch', { ...remoteQuery('teams', id), force: true })] : []

/**
 * In 'open-team-admin' the db is the state before the handler's own updates, which is why teamId
 * comes ahead of the stored place. Without a teamId the place and the tab stay, and the last place
 * opens again. 'delete-team' skips the question only if the team is loaded and has no members; for
 * a team not loaded, undefined === 0 is false and the prompt appears.
 */
export const events = defineEvents({
  'open-team-admin': ({ db }, { teamId }) => ({
    dbUpdates: [
      set(admin('open'), true),
      ...(teamId === undefined ? [] : [set(admin('place'), teamId), set(admin('tab'), 'members')]),
    ],
    // What others changed since is no news to pages that weren't connected.
    dispatch: [
      inAddress(teamId ?? formState(db, 'team-admin').place ?? ''),
      reloadTeams,
      ...reloadTeam(db, teamId ?? formState(db, 'team-admin').place),
      ...(db.deskData ? [] : [event('fetch-desk', {})]),
    ],
  }),
  'close-team-admin': () => ({ dbUpdates: [set(admin('open'), false)], dispatch: [inAddress()] }),
  'show-administered': ({ db }, { id }) => ({
    dbUpdates: [set(admin('place'), id), set(admin('search'), undefined)],
    dispatch: [inAddress(id), ...reloadTeam(db, id)],
  }),
  'team-emails-read': ({ db }, { id, addresses }) =>
    keepAddresses(id, [typedAddresses(db, id).trimEnd(), addresses].filter(Boolean).join('\n')),

  'delete-team': ({ db, translate }, { teamId }) => ({
    dispatch: [
      db.teams?.[teamId]?.members.length === 0
        ? event('shut-down-team', { teamId, mode: 'release' })
        : event('open-prompt', {
            message: translate('teams.delete', 'Delete team'),
            info: translate('teams.delete-choice', 'What should happen to accounts owned by this team?'),
            buttons: [
              {
                label: translate('teams.release-owned', 'Release owned accounts'),
                event: event('open-team-shutdown', { teamId, mode: 'release' }),
              },
              {
                label: translate('teams.delete-owned', 'Delete owned accounts'),
                event: event('open-team-shutdown', { teamId, mode: 'delete' }),
              },
            ],
          }),
    ],
  }),
  'open-team-shutdown': (_context, { teamId, mode }) => ({
    dispatch: [
      event('fill-form', { form: 'team-shutdown', values: { open: true, teamId, mode } }),
      event('team-shutdown-preview'),
    ],
  }),
  'team-shutdown-preview': ({ db }) => {
    // Team and mode come from the form, so the Retry button can dispatch this event without
    // parameters. For the same reason 'open-team-shutdown' has to fill the form before it
    // dispatches the preview.
    const { teamId, mode } = formState(db, 'team-shutdown')
    if (!teamId || !mode) return undefined
    // The old error goes first, so a retry doesn't show the previous failure while it runs. If the
    // dialog has been closed by the time the answer arrives, 'team-shutdown-previewed' ignores it.
    return {
      dbUpdates: shutdown({ error: undefined }),
      backendRequests: [
        {
          request: ['team-shutdown-preview', { teamId, mode }],
          onSuccess: event('team-shutdown-previewed', {}),
          onFailure: event('team-shutdown-failed', {}),
        },
      ],
    }
  },
  'team-shutdown-previewed': ({ db }, { response }) =>
    response && formState(db, 'team-shutdown').open ? { dbUpdates: shutdown({ preview: response }) } : undefined,
  'shut-down-team': (_context, { teamId, mode }) => ({
    dbUpdates: shutdown({ error: undefined }),
    backendRequests: [
      {
        request: ['shut-down-team', { teamId, mode }],
        notifyError: true,
        onSuccess: event('team-deleted'),
        onFailure: event('team-shutdown-failed', {}),
      },
    ],
  }),
  'team-shutdown-failed': ({ translate }, { error }) => ({
    dbUpdates: shutdown({
      error: error?.message ?? translate('teams.shutdown-failed', 'The team could not be deleted. Please try again.'),
    }),
  }),
  'team-deleted': ({ translate }) => ({
    dispatch: [
      event('clear-form', { form: 'team-shutdown' }),
      reloadTeams,
      event('fetch-desk', { force: true }),
      done(translate('teams.deleted', 'Team deleted')),
    ],
  }),

  'add-organization-admins': ({ db, read }, { organizationId }) => {
    // The addresses are looked up under the organization's id, the same id that its page gives to
    // the email area.
    const emails = splitAddresses(typedAddresses(db, organizationId))
    // No request is made if nothing was typed or if the user administers no organization.
    if (emails.length === 0 || read('administered-organizations').length === 0) return undefined
    return {
      backendRequests: [
        {
          request: ['add-organization-admins', { organizationId, emails }],
          notifyError: true,
          onSuccess: event('organization-admins-added', { organizationId }),
        },
      ],
    }
  },
  'organization-admins-added': ({ db, translate }, { organizationId, response }) => {
    // Without a response there is no telling who was added, so the typed addresses are left alone.
    if (!response) return undefined
    const text = adminsAddedMessage(response, translate)
    // One invalid address or one that was already present is enough for a warning: with 2 added, 1
    // invalid and 0 present the sum is 1, and the result isn't reported as done.
    const isClean = response.invalid.length + response.present.length === 0
    // Only the addresses that were added are passed on for removal. The spread comes first, so the
    // dispatch below takes precedence over one it might contain.
    return {
      ...withoutAdded(db, organizationId, response.added),
      dispatch: [isClean ? done(text) : event('add-toast', { kind: 'warn', text, duration: 12_000 })],
    }
  },
  'remove-organization-admin': ({ translate }, { organizationId, email }) => ({
    backendRequests: [
      {
        request: ['remove-organization-admin', { organizationId, email }],
        notifyError: true,
        onSuccess: done(translate('teams.admin-removed', 'Organization admin removed')),
      },
    ],
  }),
  'create-organization-team': ({ db }, { organizationId, group }) => {
    // The name is fixed here and travels with the success event, because the field may hold
    // something else by then.
    const name = typedName(db, organizationId, group)
    if (!name) return undefined
    // CreateTeam watches the same key; with a different one its button would stay enabled during
    // the request.
    return {
      backendRequests: [
        {
          request: ['create-organization-team', { organizationId, name, group }],
          requestKey: createTeamKey(group),
          notifyError: true,
          onSuccess: event('organization-team-created', { organizationId, group, name }),
        },
      ],
    }
  },
  'organization-team-created': ({ db, translate }, { organizationId, group, name }) => {
    // The next name may be there already.
    const isOver = typedName(db, organizationId, group) === name
    // If 'Red' was sent and the field holds 'Red ', the trimmed names match and the field is
    // emptied. If 'Blue' has been typed meanwhile, it stays. The message about the new team or
    // group appears in both cases.
    return {
      dbUpdates: isOver ? [set(admin(group ? 'groupNames' : 'teamNames', organizationId), '')] : [],
      dispatch: [
        done(
          group ? translate('teams.group-created', 'Group created') : translate('teams.team-created', 'Team created'),
        ),
      ],
    }
  },
})
