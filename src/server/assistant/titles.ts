import { markdownInlineToRichText } from '#domain/exchange'
import { longestTitle } from '#domain/notes'
import type { Ask } from './models'
import { askedBy, prompt, system } from './prompts'
import { isRefusal } from './soundness'

const titleIn = (text: string): string =>
  markdownInlineToRichText(
    text
      .replace(/<\/?title>/g, '')
      .trim()
      .split('\n')[0]!,
  )
    .text.replace(/^(?:title|titre) ?: */i, '')
    .replace(/^["“«#*\s]+/, '')
    .replace(/(?<!["”»*.\s])["”»*.\s]+$/, '')

/** A short name for what comes of a request; where the model has none, the request's own words. */
export async function titleFor(ask: Ask, promptName: string, request: string): Promise<string> {
  const said = titleIn(await ask({ system: system(prompt(promptName).system), messages: [askedBy(request)] }))
  const isTitle = said !== '' && !said.endsWith(':') && !isRefusal(said, request)
  return (isTitle ? said : titleIn(request)).slice(0, longestTitle)
}
