import { expect, test } from 'vitest'
import { editionDocumentFormat, newDocument, newParagraph } from '#domain/document'
import { type AppDb, defineFeature, defineSubscriptions, System } from '#page/core'
import { events } from './elements'

const format = editionDocumentFormat('velmorapro')

/** One paragraph that becomes another element. */
function changed(from: ReturnType<typeof newParagraph>, kind: string) {
  const feature = defineFeature({
    name: 'elements',
    events: { ...events, 'focus-paragraph': () => undefined } as typeof events,
    subscriptions: defineSubscriptions({ 'document-format': () => () => format }),
  })
  const db = { topic: ['drafts'], appId: 'velmorapro', env: {}, document: newDocument('velmorapro', [from]), ui: {} }
  const system = new System({ features: [feature], db: db as unknown as AppDb })
  system.process(['change-element', { paragraphId: from.id, kind }])
  const { content, rightContent } = system.db.document!.paragraphs[from.id]!
  return [content?.text, rightContent?.text]
}

const paragraph = (kind: string, text: string, fields = {}) => newParagraph(kind, { content: { text }, ...fields })

test.each([
  ['a speech gets brackets', paragraph('dialogue', 'low'), 'parens', ['(low)', undefined]],
  ['a parenthetical loses them', paragraph('parens', '(low)'), 'dialogue', ['low', undefined]],
  ['half a bracket stays', paragraph('dialogue', '(low'), 'parens', ['(low', undefined]],
  [
    'two columns become one text',
    paragraph('advert', 'See', { rightContent: { text: 'Hear' } }),
    'action',
    ['See Hear', undefined],
  ],
])('%s', (_what, from, kind, texts) => expect(changed(from, kind)).toEqual(texts))
