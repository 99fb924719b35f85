import type { Translate } from '#page/core'
import type { Calls } from '#protocol'
import { namesOf } from './names'

type Added = Calls['add-members']['answer']
type AdminsAdded = Calls['add-organization-admins']['answer']

/** One of them, several. */
const cameTexts = {
  teacher: ['Teacher added.', 'Teachers added.'],
  student: ['Student added.', 'Students added.'],
  member: ['Member added.', 'Members added.'],
} as const

const fullTexts = { classroom: 'The classroom is over capacity.', team: 'The team is over capacity.' }

/** By what stands before them. */
const invalidTexts = {
  nothing: 'The following emails were found invalid: %1',
  success: 'But the following emails were found invalid: %1',
}
const presentTexts = {
  classroom: {
    nothing: 'The following emails are already part of the Classroom: %1',
    success: 'But the following emails are already part of the Classroom: %1',
    failure: 'And the following emails are already part of the Classroom: %1',
  },
  team: {
    nothing: 'The following emails are already part of the team: %1',
    success: 'But the following emails are already part of the team: %1',
    failure: 'And the following emails are already part of the team: %1',
  },
}

/** What became of a list of addresses. It says that people were added only where some were. */
export function membersAddedMessage(answer: Added, translate: Translate): string {
  const { added, teachers, invalid, present, overCapacity } = answer
  const say = (text: string, ...args: string[]) => translate('teams.added', text, args)
  const thing = answer.classroom ? 'classroom' : 'team'
  const role = teachers ? 'teacher' : answer.classroom ? 'student' : 'member'
  const done = [
    ...(added.length > 0 ? [say(cameTexts[role][added.length === 1 ? 0 : 1])] : []),
    ...(overCapacity ? [say(fullTexts[thing])] : []),
  ]
  const before = done.length > 0 ? 'success' : 'nothing'
  const failed = [
    ...(invalid.length > 0 ? [say(invalidTexts[before], namesOf(invalid, translate))] : []),
    ...(present.length > 0
      ? [say(presentTexts[thing][invalid.length > 0 ? 'failure' : before], namesOf(present, translate))]
      : []),
  ]
  return [...done, failed.join('. ')].join(' ').trim()
}

export function adminsAddedMessage({ added, invalid, present }: AdminsAdded, translate: Translate): string {
  const sentences = [
    added.length === 1
      ? translate('teams.admin-added', '1 admin added.')
      : translate('teams.admins-added', '%1 admins added.', [added.length]),
    invalid.length > 0 && translate('teams.invalid-admins', 'Invalid emails: %1', [namesOf(invalid, translate)]),
    present.length > 0 && translate('teams.known-admins', 'Already admins: %1', [namesOf(present, translate)]),
  ]
  return sentences.filter(Boolean).join(' ')
}
