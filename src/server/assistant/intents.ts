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
  const [word] = said.match(/[a-z]+/g)?.filter((each) => intents.includes(each as Intent)) ?? []
  return (word as Intent | undefined) ?? 'question'
}
