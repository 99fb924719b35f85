/*
 * Checks how roles rank and which one membership decides on a project, script or draft. The table
 * hands each list to effectiveMembership and compares the result with the whole expected object.
 */
import { expect, test } from 'vitest'
import { effectiveMembership, type Role, roleAtLeast } from '.'

test('each role may what the weaker ones may', () => {
  expect([roleAtLeast('owner', 'admin'), roleAtLeast('author', 'author'), roleAtLeast('comment', 'author')]).toEqual([
    true,
    true,
    false,
  ])
  // A missing or unknown role does not even reach readonly.
  expect([roleAtLeast(undefined, 'readonly'), roleAtLeast('king', 'readonly')]).toEqual([false, false])
})

interface Member {
  role: Role
  projectId?: string
  scriptId?: string
  draftId?: string
  removedAt?: number
}
const project: Member = { role: 'admin', projectId: 'p' }
const script: Member = { role: 'readonly', scriptId: 's' }
const draft: Member = { role: 'comment', draftId: 'd' }

// On the tie both are admin and the project is returned although it stands second, so the order of
// the list does not decide. The draft's own comment role wins even over the project's admin.
test.each<[string, Member[], 'project' | 'script' | 'draft', string | undefined, Member | undefined]>([
  ['the stronger of project and script decides on a script', [script, project], 'script', undefined, project],
  ['on a tie the project decides', [{ ...script, role: 'admin' }, project], 'script', undefined, project],
  ['a script gives nothing on its project', [script], 'project', undefined, undefined],
  ['the draft itself comes first', [project, draft], 'script', 'd', draft],
  ['another draft is none of its business', [script, draft], 'script', 'other', script],
  ['a revoked membership counts nowhere', [{ ...draft, removedAt: 1 }, script], 'draft', 'd', script],
])('%s', (_, memberships, target, draftId, expected) =>
  expect(effectiveMembership(memberships, target, draftId)).toEqual(expected),
)
