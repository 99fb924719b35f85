import { newDocument, newParagraph } from '#domain/document'
import { newId } from '#domain/ids'
import type { CreateScriptAnswer } from '#protocol'
import type { TestClient } from '#server/testing/client'

const places = ['TOLL HOUSE', 'SEABED ROAD', 'NET LOFT', 'FERRY', 'CHAPEL', 'HARBOUR WALL', 'TIDE OFFICE', 'BAND ROOM']
/** About 120 pages. */
export const longLines = Array.from({ length: 90 }, (_, index) => [
  ['scene', `${index % 2 ? 'INT.' : 'EXT.'} ${places[index % places.length]} - ${index % 3 ? 'DAY' : 'NIGHT'}`],
  [
    'action',
    `A red car stops. Ines leaves it, an umbrella in her hand. Wave ${index} comes over the road, and the dog barks at it.`,
  ],
  ...Array.from({ length: 6 }, (_, part) => [
    ['character', part % 2 ? 'INES' : 'TOMAS'],
    [
      'dialogue',
      `In forty years I have been wrong by eleven minutes. Once. That was number ${part} of them, and nobody drowned.`,
    ],
    [
      'action',
      'He looks at the water. The tide has turned, and the bicycle lies where they left it, its lamp still burning under the weed.',
    ],
  ]).flat(),
]).flat() as unknown as [string, string][]

export async function scriptOf(
  account: TestClient,
  lines: readonly (readonly [string, string])[],
  title = 'Slack Water',
) {
  const document = newDocument(
    'velmorapro',
    lines.map(([kind, text]) => newParagraph(kind, { content: { text } })),
  )
  const script = await account.post<CreateScriptAnswer>('/scripts', {
    edition: 'velmorapro',
    document,
    meta: { title },
  })
  await account.request('create-project', { id: newId(), name: 'Estuary', scriptId: script.scriptId })
  return script
}
