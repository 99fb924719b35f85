import { expect, test } from 'vitest'
import { newDocument, newParagraph, type Paragraph, paragraphsOfOrder } from '#domain/document'
import { type AppDb, type AppEvent, defineFeature, System } from '#page/core'
import { events } from './dual-dialogue'

const line = (kind: string, text: string, fields: Partial<Paragraph> = {}) =>
  newParagraph(kind, { withId: text, content: { text }, ...fields })

test('two speeches become one paragraph and part again, with the page that was locked there', () => {
  const script = [
    line('action', 'Rain.'),
    line('character', 'INES', { lockedPage: '12' }),
    line('dialogue', 'It is late.'),
    line('character', 'TOMAS'),
    line('parens', '(low)'),
    line('dialogue', 'No.'),
  ]
  const quiet = Object.fromEntries(['clear-block-selection', 'focus-paragraph'].map((name) => [name, () => undefined]))
  const feature = defineFeature({ name: 'dual', events: { ...events, ...quiet } })
  const db = { topic: ['drafts'], appId: 'velmorapro', env: {}, document: newDocument('velmorapro', script), ui: {} }
  const system = new System({ features: [feature], db: db as unknown as AppDb })
  const written = () =>
    paragraphsOfOrder(system.db).map(({ kind, content, lockedPage }) => [kind, content?.text, lockedPage])
  const whole = written()

  system.process(['create-dual-dialogue', { paragraphId: 'It is late.' }])
  expect(written()).toEqual([whole[0], ['dual', 'It is late.', '12']])
  const [, dual] = paragraphsOfOrder(system.db)
  system.process(['break-dual', { paragraphId: dual!.id }] satisfies AppEvent)
  expect(written()).toEqual(whole)
})
