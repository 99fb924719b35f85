import { type Document, newDocument, type Paragraph } from '#domain/document'
import { fillTemplate } from '#domain/document/template'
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
  const paragraphs = fillTemplate((data.data.source?.script ?? []) as Paragraph[], asked.templateData)
  const footnotes = paragraphs.filter(({ kind }) => kind === 'footnote')
  const blank = newDocument(
    asked.edition,
    paragraphs.filter((paragraph) => !footnotes.includes(paragraph)),
  )
  const made: Document = {
    ...blank,
    ...format.document,
    paragraphs: { ...blank.paragraphs, ...Object.fromEntries(footnotes.map((footnote) => [footnote.id, footnote])) },
    ...(footnotes.length > 0 && { footnotes: footnotes.map(({ id }) => id) }),
  }
  return {
    document: checked(document, made),
    ...(format.draft && { draftSettings: checked(draftSettings, format.draft) }),
  }
}
