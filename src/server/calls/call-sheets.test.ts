/*
 * Tests call sheet templates through a test server, with two people who may both write to the same
 * schedule. They cover designs that are saved at the same time, a template deleted under
 * somebody's hands, refusals across schedules, and the template kept for all days. The layouts
 * differ only in how many spacers they have, so a merge can be checked by counting.
 */
import { expect, test } from 'vitest'
import { newId } from '#domain/ids'
import { defaultLayout, insertPiece, layoutText, rootId, widget } from '#domain/reports/call-sheet'
import type { CallSheetTemplate, Script } from '#protocol'
import { invite } from '../testing/people'
import { refusal, testServer } from '../testing/server'

const server = testServer()

const pageId = defaultLayout[rootId]!.nodes[0]!
/**
 * Puts `count` spacers at the top of the default layout's first page, one after the other,
 * starting from the unchanged layout.
 */
const withMore = (count: number) =>
  layoutText(
    Array.from({ length: count }).reduce<typeof defaultLayout>(
      (layout) => insertPiece(layout, widget('Spacer'), { parent: pageId, index: 0 }),
      defaultLayout,
    ),
  )
/**
 * `base` is the default layout, `first` has one spacer more and `second` two more.
 */
const [base, first, second] = [0, 1, 2].map(withMore) as [string, string, string]

async function twoDesigners() {
  const mara = await server.signUp('mara@example.com')
  const ada = await server.signUp('ada@example.com')
  const { scriptId } = await mara.newScript()
  await invite(mara, { scriptId }, ada, 'author')
  const templateId = newId()
  await mara.request('create-call-sheet-template', { scriptId, templateId, title: 'Tide days', layoutText: base })
  // `ownId` is fixed once for each designer, so repeated saves by the same one name the same
  // fallback template.
  const designer = (client: typeof mara, ownId = newId()) => ({
    ownId,
    save: (text: string, baseText: string) =>
      client.request('save-call-sheet-template', {
        scriptId,
        templateId,
        ownId,
        title: 'Tide days (2)',
        layoutText: text,
        baseText,
      }),
  })
  // Reads as the invited person, so it also shows that the other member can open what was saved.
  const textOf = async (id: string) => (await ada.query<CallSheetTemplate>('call-sheet-templates', id)).layoutText
  return { mara, ada, scriptId, templateId, designer, textOf }
}

test('of two who design at once none loses their work', async () => {
  const { mara, ada, templateId, scriptId, designer, textOf } = await twoDesigners()
  const [hers, others] = [designer(mara), designer(ada)]
  const spacers = async () => (await textOf(templateId)).match(/"displayName":"Spacer"/g)?.length
  const before = (await spacers()) ?? 0
  expect(await hers.save(first, base)).toMatchObject({ savedId: templateId })
  expect(await others.save(second, base)).toMatchObject({ savedId: templateId })
  // Both started from `base`: one added a spacer and the other two, so the merged page has three
  // more than before.
  expect(await spacers()).toBe(before + 3)
  // Each goes on from what they have, and the other's part stays.
  expect(await hers.save(base, first)).toMatchObject({ savedId: templateId })
  // Going from `first` to `base` takes one spacer away. Of the three added, the two from the other
  // designer remain, which is exactly `second`.
  expect(await textOf(templateId)).toBe(second)
  // Still a single template: each save was merged into it, and no copy was made under an `ownId`.
  expect(await ada.query('script-call-sheet-templates', scriptId)).toEqual({ ids: [templateId] })
})

test('what was designed on a template that is deleted meanwhile stays', async () => {
  const { mara, ada, templateId, scriptId, designer, textOf } = await twoDesigners()
  const { ownId, save } = designer(ada)
  await mara.request('delete-call-sheet-template', { scriptId, templateId })
  // With the template gone there is nothing to merge with, so the design is stored under the
  // designer's `ownId`.
  expect(await save(first, base)).toMatchObject({ savedId: ownId })
  expect(await textOf(ownId)).toBe(first)
})

test('nobody stores a page that others could not open, or changes the templates of another schedule', async () => {
  const { mara, ada, templateId, scriptId, designer } = await twoDesigners()
  const foreign = JSON.stringify({ ROOT: { type: 'iframe', props: { src: 'https://example.com' } } })
  await expect(designer(mara).save(foreign, base)).rejects.toMatchObject(refusal('invalid'))
  const own = await ada.newScript()
  const renaming = { scriptId: own.scriptId, templateId, title: 'Mine' }
  await expect(ada.request('rename-call-sheet-template', renaming)).rejects.toMatchObject(refusal('not-found'))
  // This request is not refused. It simply removes nothing, because the template belongs to
  // another schedule, as the next line confirms.
  await ada.request('delete-call-sheet-template', { scriptId: own.scriptId, templateId })
  expect(await mara.query('script-call-sheet-templates', scriptId)).toEqual({ ids: [templateId] })
})

test('the first template that is kept for all days is named by the schedule', async () => {
  const { mara, scriptId } = await twoDesigners()
  const templateId = newId()
  const standard = { scriptId, templateId, title: 'Standard', layoutText: base, main: true }
  await mara.request('create-call-sheet-template', standard)
  expect((await mara.query<Script>('scripts', scriptId)).settings.defaultCallSheetTemplateId).toBe(templateId)
})
