import { type Paragraph, splitRichText } from '#domain/document'
import { type CitationStyle, citation } from '#domain/notes'

export interface CitationRulesProps {
  sources: readonly Paragraph[]
  style: CitationStyle | undefined
  /** Where they hold; everywhere unless it is said. */
  within?: string
}

/** What cites a source is worked out from that, so the text doesn't hold it. The title has an element of its own. */
export function CitationRules({ sources, style, within = '' }: CitationRulesProps) {
  const rules = sources.flatMap((source) => {
    const words = citation(source, { style })
    const { start = words.text.length, end = start } = words.ranges?.[0] ?? {}
    const [before, rest] = splitRichText(words, start)
    const [title, behind] = splitRichText(rest, end - start)
    const place = `${within} .cited[data-target="${CSS.escape(source.id)}"]`
    const says = (part: string, { text }: { text: string }) => `${place}${part} { content: ${JSON.stringify(text)}; }`
    return [says('::before', before), says(' > em::before', title), says('::after', behind)]
  })
  return rules.length > 0 && <style>{rules.join('\n')}</style>
}
