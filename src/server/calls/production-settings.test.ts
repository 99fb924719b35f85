/*
 * Tests the production settings of a project through requests: colour rules for scenes, breakdown
 * categories with their shortcuts, and merged names. The calls name a script or a project, and the
 * results are read back from the project. The last test follows a category to a writer who was
 * invited to one script and can't open the project itself.
 */
import { expect, test } from 'vitest'
import { newId } from '#domain/ids'
import type { Invitation, Project, Script } from '#protocol'
import { refusal, testServer } from '../testing/server'

const server = testServer()

test('the colours of scenes belong to the project: added, changed, taken away and brought back', async () => {
  const mara = await server.signUp('mara@example.com')
  const { scriptId } = await mara.newScript()
  const ruleId = newId()
  const save = (changes: object) => mara.request('save-slugline-rule', { scriptId, ruleId, changes })
  // The script belongs to no project yet, so there is nowhere to keep the rule.
  await expect(save({ color: 'teal' })).rejects.toMatchObject(refusal('invalid'))

  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Season', scriptId })
  const rules = async () => (await mara.query<Project>('projects', projectId)).settings.production
  // What no page of this version asks for isn't kept either.
  await save({ intExt: 'ext', color: '#112233', picture: 'x'.repeat(5000) })
  // The second save names only `timeOfDay`; the expected rule below still has the `intExt` and
  // colour of the first, and no `picture`.
  await save({ timeOfDay: 'dusk' })
  const { sluglineColorRules, sluglineColorOrder } = await rules()
  expect(sluglineColorRules[ruleId]).toEqual({ id: ruleId, intExt: 'ext', timeOfDay: 'dusk', color: '#112233' })
  // Twelve rules that the project started with and the one added here, which goes to the end.
  expect(sluglineColorOrder).toHaveLength(13)
  expect(sluglineColorOrder.at(-1)).toBe(ruleId)

  // Walks the list read earlier, so all thirteen are deleted although the stored order shrinks
  // with each request.
  for (const id of sluglineColorOrder) await mara.request('delete-slugline-rule', { scriptId, ruleId: id })
  expect((await rules()).sluglineColorRules).toEqual({})
  await mara.request('reset-slugline-rules', { scriptId })
  // Resetting brings back the twelve, without the rule that was added.
  expect((await rules()).sluglineColorOrder).toHaveLength(12)
})

test('a project has categories for its breakdown; a letter belongs to the one that got it last', async () => {
  const mara = await server.signUp('mara@example.com')
  const { scriptId } = await mara.newScript()
  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Season', scriptId })
  const settings = async () => (await mara.query<Project>('projects', projectId)).settings.production
  const { tagOrder } = await settings()
  // The test needs two existing categories: one to lose its letter and one to take it.
  const [cast, extra] = tagOrder as [string, string]
  const tag = { id: newId(), label: 'Boats', color: 'teal', createdAt: 1 }
  await mara.request('add-breakdown-tag', { scriptId, tag })
  await mara.request('edit-breakdown-tag', { scriptId, tagId: extra, changes: { shortcut: 'C', disabled: true } })
  // The spaces and the capital are there on purpose: the name is expected back as `ines`, behind
  // the id of its category.
  await mara.request('merge-name', { projectId, tagId: cast, name: ' Ines ' })
  expect(await settings()).toMatchObject({
    tagOrder: [...tagOrder, tag.id],
    tags: { [extra]: { label: 'Extra', shortcut: 'C', disabled: true }, [tag.id]: tag },
    mergedNames: new Set([`${cast} ines`]),
  })
  // `toMatchObject` ignores additional properties, so the missing letter needs a check of its own.
  expect((await settings()).tags[cast]).not.toHaveProperty('shortcut')
  const edit = (changes: object) => mara.request('edit-breakdown-tag', { scriptId, tagId: tag.id, changes })
  // A colour must not carry other characters along, and a digit is no shortcut.
  await expect(edit({ color: 'red;}' })).rejects.toThrow('a colour expected')
  await expect(edit({ shortcut: '7' })).rejects.toThrow('a letter expected')
})

test('whoever was asked to write one script of a project knows its categories', async () => {
  const mara = await server.signUp('mara@example.com')
  const jonas = await server.signUp('jonas@example.com')
  const { scriptId, draftId } = await mara.newScript()
  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Season', scriptId })
  const { queryResults = [] } = await mara.request('send-invitations', { scriptId, role: 'author', link: {} })
  // Each result starts with its key, and the first part of that key tells what kind of record it
  // is.
  const { token } = queryResults.find(([[branch]]) => branch === 'invitations')![1] as Invitation
  await jonas.request('accept-invitation', { token })
  // Writing one script gives no access to the project, so the categories have to reach Jonas with
  // the script.
  await expect(jonas.query('projects', projectId)).rejects.toMatchObject(refusal('not-found'))
  await jonas.connect()
  const tag = { id: newId(), label: 'Boats', color: 'teal', createdAt: 1 }
  await mara.request('add-breakdown-tag', { scriptId, tag })
  // They hear of the category first.
  await mara.request('rename-draft', { draftId, name: 'Blue' })
  const { queryResults: told } = await jonas.nextPush('records-changed')
  expect(told).toMatchObject([[['scripts', scriptId], { production: { tags: { [tag.id]: tag } } }, expect.any(Number)]])
  const { production } = await jonas.query<Script>('scripts', scriptId)
  expect(production?.tags[tag.id]).toEqual(tag)
  // Mara, who created the project, gets the script without this addition; she can read the
  // settings from the project, as the tests above do.
  expect(await mara.query<Script>('scripts', scriptId)).not.toHaveProperty('production')
})
