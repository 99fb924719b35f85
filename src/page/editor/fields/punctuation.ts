import { ellipsis, emDash, InputRule, smartQuotes } from 'prosemirror-inputrules'

/** Words that begin with an apostrophe, once the sign behind them is typed; so do years and decades: '68, the '40s. */
const shortened = /(?:^|[^\p{L}\p{N}])‘(?:(?:\d\d|tis|twas|twere|twill|em|til|n)[\s.,;:!?…']|\d\ds)$/iu

const apostrophe = new InputRule(shortened, (state, match, start, end) => {
  const quote = start + match[0].lastIndexOf('‘')
  const typed = match[0].at(-1)!
  return state.tr.insertText(typed === "'" ? '’' : typed, end).insertText('’', quote, quote + 1)
})

/** Two hyphens are a dash by now, and a third one belongs to it. */
const longDash = new InputRule(/—-$/, '—')

/** Quotation marks, dashes and dots as they are printed. */
export const printedSigns: readonly InputRule[] = [apostrophe, longDash, ...smartQuotes, ellipsis, emDash]

/** With a dot that ends no sentence. Words that may as well end one, such as "no.", are none of them. */
const shortWords = [
  ...['ca', 'cf', 'eds?', 'etc', 'pp', 'viz', 'vols?', 'vs', 'approx', 'dept', 'est'],
  ...['mrs?', 'ms', 'dr', 'prof', 'st', 'jr', 'sr', 'messrs', 'capt', 'cmdr', 'col', 'gen', 'gov', 'lt', 'sgt', 'rev'],
  ...[
    'inc',
    'ltd',
    'co',
    'corp',
    'bros',
    'ave',
    'blvd',
    'rd',
    'apt',
    'mt',
    'ft',
    'yds?',
    'lbs?',
    'oz',
    'hrs?',
    'mins?',
  ],
  ...['secs?', 'env', 'av', 'bd'],
]

/** The dot of "e.g." or "vol." ends no sentence. */
const abbreviation = new RegExp(`(?:^|[\\s(“‘«])(?:(?:\\p{L}\\.)+|(?:${shortWords.join('|')})\\.)\\s+$`, 'iu')

/**
 * Speech that a dash or "«" begins goes on behind its question: "— Vous venez ? demanda Ines." Other speech is closed by
 * then.
 */
const goesOnSpeaking = (text: string): boolean => /[?!]\s+$/.test(text) && /^\s*[—–-]|«[^»]*$/.test(text)

/** What stands behind a text that ends with a dot, a question or a call goes on with it. */
export const sentenceGoesOn = (text: string): boolean => goesOnSpeaking(text) || abbreviation.test(text)
