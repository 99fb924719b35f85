import type { Message } from '../../adapters/models'

/** One text for each thing that a model is asked for. */
const texts = import.meta.glob<string>('./*.txt', { query: '?raw', import: 'default', eager: true })

const [example, answer] = [/^=====\n/m, /^-----\n/m]

export interface Prompt {
  system: string
  /** Pairs of a question and the answer that it should get. */
  examples: readonly (readonly [question: string, answer: string])[]
}

export function prompt(name: string): Prompt {
  const text = texts[`./${name}.txt`]
  if (text === undefined) throw new Error(`There is no prompt "${name}"`)
  const [system = '', ...pairs] = text.split(example).map((part) => part.trim())
  const examples = pairs.map((pair) => pair.split(answer).map((part) => part.trim()) as [string, string])
  return { system, examples }
}

const markers =
  /<(?=[\s/]*(?:paragraph|document|styleguide|categories|language|context|selection|note|request|title)\b)/gi
const harmless = (text: string): string => text.replace(markers, '‹')

/** Puts what people wrote between markers that nothing in it can end. */
export const asData = (marker: string, text: string): string => `<${marker}>\n${harmless(text)}\n</${marker}>`

/** The same for a title in the middle of a sentence. */
export const asTitle = (title: string): string => `<title>${harmless(title)}</title>`

export const askedBy = (content: string): Message => ({ role: 'user', content })
export const answeredBy = (content: string): Message => ({ role: 'assistant', content })

/** The examples of a prompt, as a conversation that went before. */
export const shown = ({ examples }: Prompt): Message[] =>
  examples.flatMap(([question, answer]) => [askedBy(question), answeredBy(answer)])

/** A system prompt of several texts; how to take what stands between markers always belongs to it. */
export const system = (...parts: string[]): string => [...parts, prompt('material').system].join('\n\n')
