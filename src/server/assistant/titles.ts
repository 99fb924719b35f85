import { longestTitle } from '#domain/notes'
import type { Ask } from './models'
import { askedBy, prompt, system } from './prompts'

/** A short name for what comes of a request; where the model has none, the request's own words. */
export async function titleFor(ask: Ask, promptName: string, request: string): Promise<string> {
  const said = await ask({ system: system(prompt(promptName).system), messages: [askedBy(request)] })
  const firstOf = (text: string) =>
    text
      .replace(/<\/?title>/g, '')
      .replace(/^["“«#*\s]+/, '')
      .replace(/(?<!["”»*.\s])["”»*.\s]+$/, '')
      .split('\n')[0]!
  return (firstOf(said) || firstOf(request)).slice(0, longestTitle)
}
