/*
 * Checks the order of the episodes in the report data of a project, and that each asker gets only
 * the scripts open to them. One account builds a project with a schedule and two episodes and
 * shares a single episode with a second account; a third has no access at all.
 */
import { expect, test } from 'vitest'
import { newParagraph } from '#domain/document'
import { newId } from '#domain/ids'
import type { CreateScriptAnswer, Queries } from '#protocol'
import { invite } from '../testing/people'
import { testServer } from '../testing/server'

const server = testServer()

test('the reports of a series have its episodes in their order, for whoever may read them', async () => {
  const [mara, reader, stranger] = [
    await server.signUp('mara@example.com'),
    await server.signUp('reader@example.com'),
    await server.signUp('stranger@example.com'),
  ]
  const projectId = newId()
  await mara.request('create-project', { id: projectId, name: 'Tides' })
  await mara.request('create-schedule', { projectId })
  const episode = async (title: string, number: number) => {
    const heading = newParagraph('scene', { content: { text: `Int. ${title} - Day` } })
    const document = { order: [heading.id], paragraphs: { [heading.id]: heading } }
    const asked = { edition: 'velmorapro', meta: { title }, projectId, document }
    const { scriptId } = await mara.post<CreateScriptAnswer>('/scripts', asked)
    await mara.request('update-script', { scriptId, changes: [[['settings', 'episode'], number]] })
    return scriptId
  }
  // Flood is created first but is the second episode, so an order by creation would show up as a
  // failure.
  const scriptId = await episode('Flood', 2)
  await episode('Ebb', 1)
  // The invitation is to the one script, not to the project.
  await invite(mara, { scriptId }, reader, 'readonly')

  const scenes = async (client: typeof mara) => {
    const { scripts } = await client.query<Queries['project-report-data']['value']>('project-report-data', {
      projectId,
    })
    return scripts.map((script) => [script.title, script.scenes[0]?.heading, script.locations[0]?.location])
  }
  const flood = ['Flood', 'INT. FLOOD - DAY', 'Flood']
  // The schedule created above is missing from the list, as it is no episode. Headings come in
  // capitals, locations as they were typed.
  expect(await scenes(mara)).toEqual([['Ebb', 'INT. EBB - DAY', 'Ebb'], flood])
  expect(await scenes(reader)).toEqual([flood])
  // Without access, the answer is an empty list and not a refusal.
  expect(await scenes(stranger)).toEqual([])
})
