import { templateParagraphs, templateVariables } from '#domain/document/template'
import type { AppDb } from '#page/core'
import type { TemplateSource } from '#protocol'

/** What the open script gives a template. */
export function templateSource(
  { document, topic, draftInfo }: AppDb,
  { withoutScript, withoutFormat }: { withoutScript?: boolean; withoutFormat?: boolean },
): TemplateSource | undefined {
  if (!document) return undefined
  const { format, customElements } = document
  const { page, elements } = draftInfo?.[topic[1] ?? '']?.settings ?? {}
  const script = withoutScript ? undefined : templateParagraphs(document)
  return {
    ...(script && { script, variables: templateVariables(script) }),
    ...(!withoutFormat && { format: { document: { format, customElements }, draft: { page, elements } } }),
  }
}
