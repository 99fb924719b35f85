/*
 * Takes one colour rule through its life by commands that name a script, and reads each outcome
 * from the settings of the project made around that script.
 */
import { expect, test } from 'vitest'
import { newId } from '#domain/ids'
import type { Project } from '#protocol'
import { refusal, testServer } from './testing/server'

const server = testServer()

test('the colours of scenes belong to the project: added, changed, taken away and brought back', async () => {
  const mara = await server.signUp('mara@example.com')
  const { scriptId } = await mara.newScript()
  const ruleId = newId()
  const save = (changes: object) => mara.request('save-slugline-rule', { scriptId, ruleId, changes })
  await expect(save({ color: 'teal' })).rejects.toMatchObject(refusal('invalid'))

  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Season', scriptId })
  const rules = async () => (await mara.query<Project>('projects', projectId)).settings.production
  await save({ intExt: 'ext', color: '#112233' })
  // Names neither intExt nor color: both must stay from the save before, as changes are laid over
  // the rule with the same id.
  await save({ timeOfDay: 'dusk' })
  const { sluglineColorRules, sluglineColorOrder } = await rules()
  expect(sluglineColorRules[ruleId]).toEqual({ id: ruleId, intExt: 'ext', timeOfDay: 'dusk', color: '#112233' })
  // Twelve rules were there already, and the new one goes last.
  expect(sluglineColorOrder).toHaveLength(13)
  expect(sluglineColorOrder.at(-1)).toBe(ruleId)

  // This order was read before the first deletion, so the loop reaches all 13 ids.
  for (const id of sluglineColorOrder) await mara.request('delete-slugline-rule', { scriptId, ruleId: id })
  expect((await rules()).sluglineColorRules).toEqual({})
  await mara.request('reset-slugline-rules', { scriptId })
  expect((await rules()).sluglineColorOrder).toHaveLength(12)
})
