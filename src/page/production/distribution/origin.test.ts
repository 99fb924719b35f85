import { expect, test } from 'vitest'
import type { Document } from '#domain/document'
import { keyText } from '#domain/paths'
import { duplicateBoard, markDayOff, removeDay, setFields, setScheduleSetting } from '#domain/schedule'
import { boardOf } from '#domain/schedule/testing/small-board'
import { at } from '#page/core'
import { testPage } from '#page/core/testing/page'
import type { Distribution } from '#protocol'
import { schedule } from '../schedule'
import { events, followDays, subscriptions } from './events'

const sheet = (dayId: string, date: string): Distribution => ({
  id: `sheet ${dayId}`,
  draftId: 'draft',
  kind: 'call-sheet',
  title: dayId,
  dayIds: [dayId],
  boardId: 'board',
  date,
  previewId: 'file',
  heldBy: ['driver@example.com', `${dayId}@example.com`],
  sender: 'ada',
  createdAt: 1,
  sentAt: 1,
})

const film = boardOf('D1 a D2 b D3 c |')
const copied = (document: Document) => duplicateBoard(document, 'board', { id: 'copy', now: 1, name: 'Second unit' })

test.each([
  ['the last day is deleted', (document: Document) => removeDay(document, 'D3'), ['D3']],
  ['a day is deleted whose date the next one takes', (document: Document) => removeDay(document, 'D2'), []],
  [
    'there are no dates any more',
    () => [setFields('board', { [keyText(['settings', 'startDate'])]: undefined })],
    ['D1', 'D2', 'D3'],
  ],
  [
    'nobody works on any weekday',
    (document: Document) => setScheduleSetting(document, 'shootingWeekdays', []),
    ['D1', 'D2', 'D3'],
  ],
  ['a date is taken off', (document: Document) => markDayOff(document, 'board', '2026-05-05'), []],
  ['a second board has a day of that date', copied, ['D3'], (document: Document) => removeDay(document, 'D3')],
])('%s: whoever did it learns who has a paper of a day that is gone', (_what, edit, gone, next?) => {
  const distributions = [sheet('D1', '2026-05-04'), sheet('D2', '2026-05-05'), sheet('D3', '2026-05-06')]
  const places = { document: () => at('document'), 'draft-distributions': () => () => ({ distributions }) }
  const page = testPage(
    { events, subscriptions: { ...schedule.subscriptions, ...subscriptions, ...places }, onDocOps: followDays },
    { document: film },
    { 'current-draft-id': 'draft' },
  )
  for (const step of [edit, next]) if (step) page.send('test-edit', { ops: [...step(page.db.document!)] })
  for (const { onSuccess } of page.effects('remoteFetches').flat()) if (onSuccess) page.run(onSuccess)
  expect(page.read('papers-without-day').map(({ title }) => title)).toEqual(gone)
  const told = Object.values(page.db.ui.toasts ?? {}).map(({ text }) => text)
  expect(told.join()).toMatch(gone.length > 0 ? `${gone.length + 1} people have a paper` : /^$/)
})
