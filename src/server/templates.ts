import type { Document } from '#domain/document'
import { documentFromTemplate, type TemplateTexts } from '#domain/document/template'
import type { CreateScriptRequest, DraftSettings } from '#protocol'
import { document } from '#protocol/shapes/operations'
import { draftSettings } from '#protocol/shapes/settings'
import type { Context } from './context'
import { checked, notFound } from './refusal'
import type { NewScript } from './scripts'
import type { TemplateRow } from './store/rows'

/** What a template keeps of a script's look. */
interface TemplateFormat {
  document?: Pick<Document, 'format' | 'customElements'>
  draft?: DraftSettings
}

/** An own template, or the one that new scripts of a project begin with. */
function templateFor({ store, accountId }: Context, { templateId = '', projectId }: CreateScriptRequest): TemplateRow {
  const template = store.find('templates', templateId)
  const project = projectId === undefined ? undefined : store.find('projects', projectId)
  const isOffered = template?.accountId === accountId || project?.info.settings.defaultTemplateId === templateId
  if (!template || template.archivedAt !== undefined || !isOffered) throw notFound()
  return template
}

/** The first text and the look of a new script. Templates came from pages, so what they make is checked like a document. */
export function fromTemplate(context: Context, asked: CreateScriptRequest): Partial<NewScript> {
  const { data } = templateFor(context, asked)
  const format: TemplateFormat = data.data.source?.format ?? data.format ?? {}
  const { script, beats, notes } = (data.data.source ?? {}) as TemplateTexts
  const made: Document = {
    ...documentFromTemplate(asked.edition, { script, beats, notes }, asked.templateData),
    ...format.document,
  }
  return {
    document: checked(document, made),
    ...(format.draft && { draftSettings: checked(draftSettings, format.draft) }),
  }
}
