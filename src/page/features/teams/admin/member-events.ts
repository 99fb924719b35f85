/*
 * Turns what an admin does with members, accounts and templates into requests to the backend.
 * Handlers return effects and do nothing themselves; those that send something go through `ask`,
 * which puts a team's requests under one key and names the event for success, often a toast from
 * `done`. Risky or open-ended actions take several events: deleting an account passes the check
 * for a recent authentication, then a prompt, then the request. Moving an account also begins with
 * a prompt, whose answer is read from the UI state afterwards.
 */
import { type AppDb, type AppEvent, defineEvents, type EffectsMap, event, uiValue } from '#page/core'
import type { DataRequest } from '#page/sync'
import { splitAddresses } from '../addresses'
import { membersAddedMessage } from '../messages'
import { keepAddresses, typedAddresses } from '../typed-addresses'
import type { ShutdownMode } from '../types'
import { isUnlocked, teamRequestKey } from './subscriptions'

export const done = (text: string): AppEvent => event('add-toast', { kind: 'success', text, duration: 3000 })

/** One at a time: what is asked next would be about members who are gone or others by then. */
const ask = (teamId: string, request: DataRequest['request'], onSuccess?: AppEvent): EffectsMap => ({
  backendRequests: [{ request, requestKey: teamRequestKey(teamId), notifyError: true, onSuccess } as DataRequest],
})

/** What was added leaves the field; all else stays there to be corrected. */
export function withoutAdded(db: AppDb, id: string, added: readonly string[]): EffectsMap {
  // Compared in lower case, since the answer may spell an address differently from what was typed.
  // With A, b and C in the field and a and c added, only b stays.
  const gone = new Set(added.map((email) => email.toLowerCase()))
  const left = splitAddresses(typedAddresses(db, id)).filter((email) => !gone.has(email.toLowerCase()))
  // What is left is joined by line breaks, which `splitAddresses` parts again on the next attempt.
  return keepAddresses(id, left.join('\n'))
}

/**
 * A team that is not in the database counts as no classroom, so its messages use the words for
 * ordinary teams.
 */
const isClassroom = (db: AppDb, teamId: string): boolean => db.teams?.[teamId]?.settings.classroom === true

/**
 * The two modes differ in weight: releasing leads straight to the request, deleting first to a
 * prompt. As a `Record` over `ShutdownMode`, this fails to compile if a mode is added without an
 * event.
 */
const accountEvents: Record<ShutdownMode, 'release-account' | 'confirm-delete-team-account'> = {
  release: 'release-account',
  delete: 'confirm-delete-team-account',
}

export const events = defineEvents({
  'add-members': ({ db }, { teamId, teachers }) => {
    const emails = splitAddresses(typedAddresses(db, teamId))
    // With nothing typed no request is sent; the admin is put into the field instead.
    if (emails.length === 0) return { pageElement: { id: 'team-member-email', focus: true } }
    return ask(teamId, ['add-members', { teamId, emails, teachers }], event('team-members-added', { teamId }))
  },
  'team-members-added': ({ db, translate }, { teamId, response }) => {
    // Without an answer it is unknown who was added, so the field keeps all its addresses.
    if (!response) return undefined
    const { added, invalid, present, overCapacity } = response
    // One address that was refused or already present is enough for the longer warning. With three
    // added and one present the sum is 0 + 1, so the result is not clean; going over capacity has
    // the same effect.
    const isClean = !overCapacity && invalid.length + present.length === 0
    const text = membersAddedMessage(response, translate)
    return {
      ...withoutAdded(db, teamId, added),
      // Nobody reads a list of addresses in three seconds.
      dispatch: [isClean ? done(text) : event('add-toast', { kind: 'warn', text, duration: 12_000 })],
    }
  },
  'remove-member': (_context, { teamId, email }) => ask(teamId, ['remove-member', { teamId, email }]),
  're-invite-member': ({ db, translate }, { teamId, email }) =>
    ask(
      teamId,
      ['re-invite-member', { teamId, email }],
      done(
        isClassroom(db, teamId)
          ? translate('teams.student-reinvited', 'Student re-invited')
          : translate('teams.member-reinvited', 'Member re-invited'),
      ),
    ),
  'reinvite-team': ({ db, read, translate }, { teamId }) =>
    read('administered-teams').length === 0
      ? undefined
      : ask(
          teamId,
          ['reinvite-team', { teamId }],
          done(
            isClassroom(db, teamId)
              ? translate('teams.students-reinvited', 'Students re-invited')
              : translate('teams.members-reinvited', 'Members re-invited'),
          ),
        ),
  'send-password-reset': ({ translate }, { teamId, email }) =>
    ask(
      teamId,
      ['send-password-reset', { teamId, email }],
      done(translate('teams.reset-sent', 'Password reset email sent')),
    ),
  'set-team-admin': ({ db, translate }, { teamId, email, admin }) =>
    ask(
      teamId,
      ['set-team-admin', { teamId, email, admin }],
      done(
        isClassroom(db, teamId)
          ? translate('teams.teacher-updated', 'Teacher updated')
          : translate('teams.admin-updated', 'Admin updated'),
      ),
    ),

  'team-account-action': ({ db, now }, { teamId, accountId, mode }) => {
    // Built before the check, so that the same event can be dispatched at once or handed on as
    // `next`, to follow when the authentication is done. The admin need not choose the action a
    // second time.
    const wanted = event(accountEvents[mode], { teamId, accountId })
    return { dispatch: [isUnlocked(db.deskData, now) ? wanted : event('request-reauthentication', { next: wanted })] }
  },
  'release-account': ({ translate }, { teamId, accountId }) =>
    ask(
      teamId,
      ['release-account', { teamId, accountId }],
      done(translate('teams.released', 'Account released. It keeps its work.')),
    ),
  'confirm-delete-team-account': ({ db, translate }, { teamId, accountId }) => {
    // Students get a text of their own because deletion also takes them out of their other
    // classes.
    const other = isClassroom(db, teamId)
      ? translate(
          'teams.delete-student',
          'Deleting this account will permanently delete both the account and all work in the account. The work will not be retrievable. The student will also be deleted from their other classes. If you\'d like the student to maintain access to their work, please select "Release account" instead or "Move to another classroom".',
        )
      : translate(
          'teams.delete-user',
          'Deleting this account will permanently delete both the account and all work in the account. The work will not be retrievable. If you\'d like the user to maintain access to their work, please select "Release account" instead or "Move to another team".',
        )
    // Nothing has been deleted yet: the request is sent by `delete-account`, which only the
    // confirming button dispatches.
    return {
      dispatch: [
        event('open-prompt', {
          severity: 'warn',
          message: translate('teams.delete-account', 'Delete account'),
          info: other,
          okLabel: translate('teams.delete-account-ok', 'Permanently delete account'),
          okEvent: event('delete-account', { teamId, accountId }),
        }),
      ],
    }
  },
  'delete-account': ({ translate }, { teamId, accountId }) =>
    ask(teamId, ['delete-account', { teamId, accountId }], done(translate('teams.account-deleted', 'Account deleted'))),

  'move-team-account': ({ db, read, translate }, { teamId, accountId }) => {
    const targets = read('move-targets', teamId)
    // Without another team to move to there would be nothing to choose, so no prompt opens.
    if (targets.length === 0) return undefined
    const classroom = isClassroom(db, teamId)
    // `okEvent` is fixed before anything is chosen and so cannot carry the target. The choice is
    // kept under `target-team` instead, where `move-account` looks for it. Each option pairs the
    // name to show with the id to keep.
    return {
      dispatch: [
        event('open-prompt', {
          message: classroom
            ? translate('teams.move-student', 'Manage in another classroom/group')
            : translate('teams.move-member', 'Manage in another team/group'),
          valueKey: 'target-team',
          select: {
            placeholder: classroom
              ? translate('teams.choose-classroom', 'Choose classroom or group')
              : translate('teams.choose-team', 'Choose team or group'),
            options: targets.map(({ id, name }) => [name, id] as const),
            required: true,
          },
          okLabel: translate('teams.move-ok', 'Move account'),
          okEvent: event('move-account', { teamId, accountId }),
        }),
      ],
    }
  },
  'move-account': ({ db, read, translate }, { teamId, accountId }) => {
    // The chosen id is looked up among the current targets again. If it is absent or no longer one
    // of them, `target` is undefined and nothing is sent; otherwise the entry also supplies the
    // name for the toast.
    const target = read('move-targets', teamId).find(({ id }) => id === uiValue(db, 'target-team'))
    return (
      target &&
      ask(
        teamId,
        ['move-account', { teamId, accountId, targetTeamId: target.id }],
        done(translate('teams.moved', 'The account is managed in “%1” now', [target.name])),
      )
    )
  },

  'add-team-template': (_context, { teamId, templateId }) => ask(teamId, ['add-team-template', { teamId, templateId }]),
  'confirm-remove-team-template': ({ translate }, { teamId, templateId }) => ({
    dispatch: [
      event('open-prompt', {
        message: translate('teams.remove-template', 'This will remove the template only for future members.'),
        okLabel: translate('teams.remove-template-ok', 'Remove template'),
        okEvent: event('remove-team-template', { teamId, templateId }),
      }),
    ],
  }),
  'remove-team-template': (_context, { teamId, templateId }) =>
    ask(teamId, ['remove-team-template', { teamId, templateId }]),
})
