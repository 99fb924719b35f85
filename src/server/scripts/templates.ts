import type { Document } from '#domain/document'
import { documentFromTemplate, type TemplateTexts } from '#domain/edits'
import type { CreateScriptRequest, DraftSettings } from '#protocol'
import { list, optional, record, type Shape } from '#protocol/shape'
import { paragraph } from '#protocol/shapes/operations'
import { draftSettings } from '#protocol/shapes/settings'
import type { Context } from '../context'
import { checked, notFound } from '../refusal'
import type { TemplateRow } from '../store/rows'
import type { NewScript } from './scripts'

/** What a template keeps of a script's look. */
interface TemplateFormat {
  document?: Pick<Document, 'format' | 'customElements'>
  draft?: DraftSettings
}

/** An own template, or the one that new scripts of a project begin with; nothing when that one is no more. */
function templateFor(
  { store, accountId }: Context,
  { templateId = '', projectId }: CreateScriptRequest,
): TemplateRow | undefined {
  const template = store.find('templates', templateId)
  const project = projectId === undefined ? undefined : store.find('projects', projectId)
  const isDefault = project?.info.settings.defaultTemplateId === templateId
  if (template?.archivedAt === undefined && (template?.accountId === accountId || isDefault)) return template
  if (isDefault) return undefined
  throw notFound()
}

const paragraphs = optional(list(paragraph))
const texts = record({ script: paragraphs, beats: paragraphs, notes: paragraphs }) as Shape<TemplateTexts>

/** The first text and the look of a new script. Templates came from pages, so what they make is checked like a document. */
export function fromTemplate(
  context: Context,
  asked: CreateScriptRequest,
): Pick<NewScript, 'draftSettings'> & { begun?: Document } {
  const template = templateFor(context, asked)
  if (!template) return {}
  const { data } = template
  const format: TemplateFormat = data.data.source?.format ?? data.format ?? {}
  const { script, beats, notes } = checked(texts, data.data.source ?? {})
  const begun: Document = {
    ...documentFromTemplate(asked.edition, { script, beats, notes }, asked.templateData),
    ...format.document,
  }
  return {
    begun,
    ...(format.draft && { draftSettings: checked(draftSettings, format.draft) }),
  }
}
