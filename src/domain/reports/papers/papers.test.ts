import { expect, test } from 'vitest'
import { newCategories } from '#domain/breakdown'
import { idMadeOf } from '#domain/ids'
import type { Sheet } from '#domain/layout'
import { sampleSchedule } from '#domain/schedule/sample-schedule'
import { type PaperChoice, paperPages, paperSource } from '.'

const production = { ...newCategories(1), sluglineColorRules: {}, sluglineColorOrder: [] }

/** Three days of two scenes each, and the categories that its resources are in. */
const document = sampleSchedule({ scenes: 6, days: 3, resources: 8 })
const categories = ['Cast', 'Set', 'Props', 'Stunt'].map((label, index) => ({
  id: idMadeOf('sample category', String(index)),
  label,
  color: 'red',
  createdAt: index,
}))
const source = paperSource(document, {
  projectName: 'Estuary Plays',
  production: { ...production, tags: Object.fromEntries(categories.map((tag) => [tag.id, tag])), tagOrder: [] },
  scripts: {},
  contacts: {},
  generatedAt: 'May 1, 2026, 9:40 am',
})
const boardId = document.production!['boards']![0]!
const stripIds = source.index.boards[boardId]!.dayIds.flatMap((id) => source.index.boards[boardId]!.days[id]!.itemIds)

const written = ({ texts }: Sheet) => texts.map(({ runs }) => runs.map(({ text }) => text).join(''))
const pages = (choice: Partial<PaperChoice>) =>
  paperPages(source, { kind: 'board', boardId, ...choice }).sheets.map(written)

test('a board prints what is shown: days stay when their strips are filtered out', () => {
  const [page] = pages({ ids: stripIds.slice(0, 1), view: { columns: ['timeOfDay', 'pages'] } })
  expect(page!.slice(5)).toEqual([
    ...['Strip', 'D/N', 'Pages'],
    ...['Day 1 of 3', 'Mon, May 4, 2026', '5/8', '1', 'DAY', '1/8'],
    ...['Day 2 of 3', 'Tue, May 5, 2026', '2'],
    ...['Day 3 of 3', 'Wed, May 6, 2026', '3', '2/8'],
    ...['Main Schedule', '1 / 1'],
  ])
})

test('the Day Out of Days has a category and two weeks on each page', () => {
  const first = pages({ kind: 'dood' })
  expect(first.map((page) => page[4])).toEqual(['Cast', 'Set', 'Props', 'Stunt'])
  expect(first[0]!.slice(5, 9)).toEqual(['Cast', 'May 04, 2026 - May 10, 2026', 'Total Days', 'Mon'])
})
