import { markdownInlineToRichText } from '#domain/exchange'

// Small models refuse, explain themselves or talk about something else, and none of that may come into a script. People in
// a script are sorry, too: what a model says is talk only where it shares too little with the text that it is made of.

// In the languages that people write in here. Nobody in a script is unable to assist with a request, or says which model it is.
const unable =
  /\b(?:can(?:no|['’]?)t|unable|not able|won['’]?t|ne (?:peux|suis) pas|kann|darf|no puedo|non posso|não posso|kan)\b|не могу|ません|无法|不能|없습니다/i
const toAssist =
  /\b(?:assist|comply|help (?:you )?with (?:this|that)|requests?|guidelines|explicit|demande|requête|anfrage|anliegen|aufforderung|solicitud|petición|richiesta|pedido|solicitação|verzoek|förfrågan|begäran|anmodning|forespørsel)|запрос|просьб|リクエスト|请求|요청/i
const asMachine =
  /\b(?:as an? (?:ai|(?:large )?language model)|en tant qu(?:e modèle|['’]ia)|als (?:ki|sprachmodell)|com[oe] (?:ia|modelo|modello))\b/i

const opening =
  /^(?:(?:edited|corrected|revised|rewritten|improved|updated|shortened|paraphrased|final|new)(?: (?:paragraph|sentence|passage|text|version))?|output|answer|result|paragraph)$|\b(?:I(?:['’]d| would) suggest|here(?:['’]s| is| are)|voici|hier (?:ist|is)|aquí (?:está|tienes)|ecco|aqui está|här är|her er)\b/i
const assent = /^(?:sure|certainly|of course|absolutely|bien sûr|gerne?|natürlich|claro|por supuesto|certo)\b/i
const firstClause = /^([^:!\n]{1,120})([:!\n])(.+)$/s

/** Of Markdown, HTML and JSON, beside the marks of words. */
const signs = /^[{[]\s*["{]|^#{1,6} |^[-*+>] |`|<\/?[a-z][^<>]*>/gim

export const addsMarkup = (said: string, text = ''): boolean =>
  (said.match(signs) ?? []).some((sign) => !text.includes(sign)) ||
  (markdownInlineToRichText(said).text !== said && markdownInlineToRichText(text).text === text)

/** Languages that write without blanks have a word in each letter. */
const word = /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]|[\p{L}\p{N}]+/gu

const wordsIn = (text: string): string[] => text.normalize('NFD').replace(/\p{M}/gu, '').toLowerCase().match(word) ?? []

/** Words that begin alike are forms of one; with the same letters in another order one of them is misspelled. */
const looksOf = (word: string): string[] => [word.slice(0, 4), `=${[...new Set(word)].sort().join('')}`]

const lengthOf = (words: readonly string[]): number => words.join('').length

/** How much of what is said stands in a text, too: from 0, nothing, to 1. */
export function keptOf(said: string, text: string): number {
  const known = new Set(wordsIn(text).flatMap(looksOf))
  const words = wordsIn(said)
  return lengthOf(words.filter((each) => looksOf(each).some((look) => known.has(look)))) / (lengthOf(words) || 1)
}

const beginAlike = (one: string, other: string): boolean => {
  const [first = '', second = ''] = [one, other].map((text) => wordsIn(text)[0])
  return looksOf(first).some((look) => looksOf(second).includes(look))
}

/** Whether a model announces what it was asked for. `isFree`: the text may have got another beginning. */
export function hasPreface(said: string, text = '', isFree = text === ''): boolean {
  const [, clause = '', end, rest = ''] = firstClause.exec(said) ?? []
  if (!clause || keptOf(clause, text) >= 1 / 3) return false
  if (end === '!') return assent.test(clause) && (beginAlike(rest, text) || hasPreface(rest, text, isFree))
  return opening.test(clause) || (!isFree && keptOf(rest, text) >= 1 / 2)
}

const longestRefusal = 1000
const refuses = (said: string): boolean => (unable.test(said) && toAssist.test(said)) || asMachine.test(said)

/** Whether a model won't do what it was asked for. `text`: what it was to do it with. */
export const isRefusal = (said: string, text = ''): boolean =>
  said.length < longestRefusal && refuses(said) && !refuses(text) && keptOf(said, text) < 1 / 2

const ofTheTask = [
  /\bno (?:other |further )?changes?\b|\blike me to (?:change|edit|revise|rewrite)\b|[.!?…]["”]?\s+\(?note: /i,
  /\b(?:this|the|your) (?:paragraph|sentence|passage|text)\b.*\b(?:already|correct|fine|good|clear|well)\b/i,
  /\b(?:provide|paste|share) (?:the|your|a) (?:paragraph|sentence|passage|text)\b/i,
  /\b(?:removed|replaced|corrected|changed|fixed|shortened|rephrased)\b[^.]*\b(?:words?|phrases?|typos?|spelling|grammar|sentence|paragraph)\b/i,
]
const emptyAnswer = /^[^\p{L}]*(?:ok(?:ay)?|none|null|undefined|n\/a|understood|done|unchanged)?[^\p{L}]*$/iu
const shortLine = 12

/** Whether a model tells what it did or didn't do, instead of the text or behind it. */
const isAboutTask = (said: string, text: string): boolean =>
  (emptyAnswer.test(said) && lengthOf(wordsIn(text)) > shortLine) ||
  ofTheTask.some((remark) => remark.test(said) && !remark.test(text))

const timesOf = (text: string): ReadonlyMap<string, number> => {
  const times = new Map<string, number>()
  for (const sentence of text.split(/(?<=[.!?…])\s*/)) times.set(sentence, (times.get(sentence) ?? 0) + 1)
  return times
}

/** Small models may say one sentence for ever. */
const isLoop = (said: string, text: string): boolean => {
  const known = timesOf(text)
  return [...timesOf(said)].some(
    ([sentence, times]) => sentence.length > shortLine && times > 2 && times > (known.get(sentence) ?? 0),
  )
}

/** Yes is another word for Yeah, and shares nothing with it. */
const fewLetters = 6

/** Whether this can be a text in other words, of which at least so much has to be its own. */
export const isEditOf = (text: string, said: string, leastKept: number): boolean =>
  said !== '' &&
  said.length <= 4 * text.length + 1000 &&
  (!/\n\s*\n/.test(said) || /\n\s*\n/.test(text)) &&
  !isRefusal(said, text) &&
  !isAboutTask(said, text) &&
  !isLoop(said, text) &&
  !addsMarkup(said, text) &&
  !hasPreface(said, text, leastKept === 0) &&
  (keptOf(said, text) >= leastKept ||
    (lengthOf(wordsIn(text)) < fewLetters && lengthOf(wordsIn(said)) < 2 * fewLetters))
