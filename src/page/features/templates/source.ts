/*
 * Gathers from the open script what a new template keeps, following the toggles of the create
 * dialog. Texts and look are collected apart, and without an open document there is no source.
 */
import type { Document } from '#domain/document'
import { templateNotes, templateParagraphs, templateVariables } from '#domain/edits'
import { templateBeats } from '#domain/outline'
import type { AppDb, Forms } from '#page/core'
import type { DraftSettings, TemplateSource } from '#protocol'

/** The look of a script: what its document says of it, and what its draft's settings do. */
export interface TemplateFormat {
  document?: Pick<Document, 'format' | 'customElements'>
  draft?: Pick<DraftSettings, 'page' | 'elements'>
}

/** What the open script gives a template. */
export function templateSource(
  { document, topic, draftInfo }: AppDb,
  { withoutScript, withoutFormat, withoutBeats, withoutNotes }: Partial<Forms['create-template']>,
): TemplateSource | undefined {
  if (!document) return undefined
  const { format, customElements } = document
  const { page, elements } = draftInfo?.[topic[1] ?? '']?.settings ?? {}
  const script = withoutScript ? [] : templateParagraphs(document)
  const beats = withoutBeats ? [] : templateBeats(document)
  const notes = withoutNotes ? [] : templateNotes(document)
  const texts = [...script, ...beats, ...notes]
  // Empty parts get no key, and variables come from the kept texts alone. A script without beats
  // or notes gives script, variables and format; with withoutScript also set, format alone
  // remains.
  return {
    ...(script.length > 0 && { script }),
    ...(beats.length > 0 && { beats }),
    ...(notes.length > 0 && { notes }),
    ...(texts.length > 0 && { variables: templateVariables(texts) }),
    ...(!withoutFormat && { format: { document: { format, customElements }, draft: { page, elements } } }),
  }
}
