import type { SpellingLanguage } from '#domain/spelling'
import type { SpellerMessage, SpellerMessages } from '#protocol/speller'
import { openDictionary } from './dictionary'
import { speller } from './speller'

const files: Record<SpellingLanguage, readonly [affixes: URL, words: URL]> = {
  'en-US': [
    new URL('../../../node_modules/dictionary-en/index.aff', import.meta.url),
    new URL('../../../node_modules/dictionary-en/index.dic', import.meta.url),
  ],
  'en-GB': [
    new URL('../../../node_modules/dictionary-en-gb/index.aff', import.meta.url),
    new URL('../../../node_modules/dictionary-en-gb/index.dic', import.meta.url),
  ],
  fr: [
    new URL('../../../node_modules/dictionary-fr/index.aff', import.meta.url),
    new URL('../../../node_modules/dictionary-fr/index.dic', import.meta.url),
  ],
}
const engine = new URL('../../../node_modules/hunspell-wasm/wasm/hunspell.wasm', import.meta.url).href

async function read(address: URL): Promise<string> {
  const response = await fetch(address)
  if (!response.ok) throw new Error(`A dictionary didn't arrive: ${response.status}`)
  return response.text()
}

const jobs = speller(
  async (language) => {
    const [affixes, words] = await Promise.all(files[language].map(read))
    return openDictionary(language, { affixes: affixes!, words: words!, engine })
  },
  (answer) => postMessage(answer),
)

/** One after the other, in the order in which they were asked. */
let last = Promise.resolve()
addEventListener('message', ({ data }: MessageEvent<SpellerMessage>) => {
  const [kind, params] = data
  const job = jobs[kind] as (params: SpellerMessages[typeof kind]) => Promise<void>
  last = last
    .then(() => job(params))
    .catch((error: unknown) =>
      postMessage(['spelling-unavailable', { message: error instanceof Error ? error.message : String(error) }]),
    )
})
