import { expect, test } from 'vitest'
import { defaultTranslate } from '#page/core'
import type { AdministeredOrganization, AdministeredTeam } from '#protocol'
import { addressesIn, splitAddresses } from './addresses'
import { adminsAddedMessage, membersAddedMessage } from './messages'
import { teamAdminTitle } from './titles'

const nobody = { classroom: false, teachers: false, added: [], invalid: [], present: [], overCapacity: false }

test.each([
  [{ added: ['a'] }, 'Member added.'],
  [{ added: ['a', 'b'], classroom: true }, 'Students added.'],
  [
    { added: ['a', 'b'], classroom: true, teachers: true, overCapacity: true },
    'Teachers added. The classroom is over capacity.',
  ],
  // Nobody was added, and it doesn't say so.
  [{ invalid: ['x'] }, 'The following emails were found invalid: x'],
  [{ present: ['p'] }, 'The following emails are already part of the team: p'],
  [
    { added: ['a'], invalid: ['x', 'y'], present: ['p'] },
    'Member added. But the following emails were found invalid: x, y. And the following emails are already part of the team: p',
  ],
  [
    { added: ['a'], present: Array.from({ length: 12 }, (_, index) => `p${index}`) },
    'Member added. But the following emails are already part of the team: p0, p1, p2, p3, p4, p5, p6, p7, p8, p9 and 2 more',
  ],
])('what became of a list: %j', (answer, text) => {
  expect(membersAddedMessage({ ...nobody, ...answer }, defaultTranslate)).toBe(text)
})

test('nobody added is several admins, and one is one', () => {
  const say = (added: string[], invalid: string[] = []) =>
    adminsAddedMessage({ added, invalid, present: [] }, defaultTranslate)
  expect(say(['a'])).toBe('1 admin added.')
  expect(say([], ['x'])).toBe('0 admins added. Invalid emails: x')
})

test('a table of pupils gives their addresses, and what may be a misspelt one', () => {
  const table = `Name;E-mail\n"Strand, Una";una@kyst.example\nVidar Mo <vidar@kyst.example>\nOda;oda.kyst.example\n\n"mailto:ida@kyst.example",8b`
  expect(addressesIn(table).split('\n')).toEqual([
    'una@kyst.example',
    'vidar@kyst.example',
    'oda.kyst.example',
    'ida@kyst.example',
  ])
  expect(splitAddresses(' a@b.c;, d@e.f\n\n g@h.i ')).toEqual(['a@b.c', 'd@e.f', 'g@h.i'])
})

const team = (name: string, classroom?: true): AdministeredTeam => ({ id: name, name, classroom })
const organization = (name: string, kind: AdministeredOrganization['kind']) => ({ id: name, name, kind })

test.each([
  [[], [], 'Team management'],
  [[team('Room')], [], 'Room management'],
  [[team('Room'), team('8b', true)], [], 'Classroom management'],
  [[team('Room')], [organization('Coast', 'school')], 'Coast management'],
  [[], [organization('Coast', 'school'), organization('Estuary', 'organization')], 'Organization management'],
])('administering %j and %j is called %s', (teams, organizations, title) => {
  expect(teamAdminTitle(defaultTranslate, teams, organizations)).toBe(title)
})
