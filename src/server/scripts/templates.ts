import type { Document, Edition } from '#domain/document'
import { documentFromTemplate, type TemplateTexts } from '#domain/edits'
import { type CreateScriptRequest, type DraftSettings, decode } from '#protocol'
import { list, optional, record, type Shape } from '#protocol/shape'
import { foreignDocument } from '#protocol/shapes/changed-document'
import { paragraph } from '#protocol/shapes/operations'
import { draftSettings } from '#protocol/shapes/settings'
import type { Context } from '../context'
import { checked, notFound } from '../refusal'
import type { TemplateRow } from '../store/rows'
import type { NewScript } from './scripts'
import { filed } from './snapshots'

/** What a template keeps of a script's look. */
interface TemplateFormat {
  document?: Pick<Document, 'format' | 'customElements'>
  draft?: DraftSettings
}

/** An own template, or the one that new scripts of a project begin with; nothing when that one is no more. */
function templateFor(
  { store, accountId }: Context,
  { templateId = '', projectId }: CreateScriptRequest,
): Omit<TemplateRow, 'data'> | undefined {
  const [template] = store.listWithout('templates', 'data', 'id = ?', templateId)
  const project = projectId === undefined ? undefined : store.find('projects', projectId)
  const isDefault = project?.info.settings.defaultTemplateId === templateId
  if (template?.archivedAt === undefined && (template?.accountId === accountId || isDefault)) return template
  if (isDefault) return undefined
  throw notFound()
}

const paragraphs = optional(list(paragraph))
const texts = record({ script: paragraphs, beats: paragraphs, notes: paragraphs }) as Shape<TemplateTexts>

interface TemplateJob {
  /** As it is stored. */
  data: Uint8Array
  edition: Edition
  values: CreateScriptRequest['templateData']
}

/**
 * The first text and the look of a new script, for a worker: what stands in place of the variables can make it any length.
 * Templates came from pages, so what they make is checked like a document.
 */
export function useTemplate({
  data: written,
  edition,
  values,
}: TemplateJob): Pick<NewScript, 'first' | 'draftSettings'> {
  const { data, format: ownFormat } = decode(Buffer.from(written).toString()) as TemplateRow['data']
  const format: TemplateFormat = data.source?.format ?? ownFormat ?? {}
  const { script, beats, notes } = checked(texts, data.source ?? {})
  const begun = { ...documentFromTemplate(edition, { script, beats, notes }, values), ...format.document }
  return {
    first: filed(edition, checked(foreignDocument, begun)),
    ...(format.draft && { draftSettings: checked(draftSettings, format.draft) }),
  }
}

/** What a script begins with that is made from a template. */
export async function fromTemplate(
  context: Context,
  asked: CreateScriptRequest,
): Promise<Pick<NewScript, 'first' | 'draftSettings'>> {
  const { store, services, accountId } = context
  const template = templateFor(context, asked)
  if (!template) return {}
  const data = store.bytes('templates', 'data', 'id = ?', template.id)!
  return services.workers.run(accountId, 'use-template', { data, edition: asked.edition, values: asked.templateData })
}
