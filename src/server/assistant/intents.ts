import type { Message } from '../adapters/models'
import type { Ask } from './models'
import { asData, askedBy, prompt, system } from './prompts'

/** What people can want, and the prompt that sorts it knows no other words. */
const intents = ['edits', 'comments', 'question', 'elicit', 'expert', 'research'] as const
export type Intent = (typeof intents)[number]

/** Where the model can't tell, an answer is what does no harm. */
export async function intentOf(ask: Ask, history: readonly Message[], request: string): Promise<Intent> {
  const messages = [...history, askedBy(asData('request', request))]
  const said = (await ask({ system: system(prompt('choose-intent').system), messages })).toLowerCase()
  const words: readonly string[] = said.match(/[a-z]+/g) ?? []
  const [only, another] = intents.filter((each) => words.includes(each))
  return intents.find((each) => each === words[0]) ?? (another ? undefined : only) ?? 'question'
}
