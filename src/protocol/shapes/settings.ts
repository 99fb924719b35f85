/*
 * Describes which values the settings of scripts and drafts may hold, as shapes built from smaller
 * shapes. Each shape answers with a fault message or with undefined, and an outer record relies on
 * the inner ones for its parts: script settings take in the statuses, the revision order and the
 * style of sent scripts, while draft settings reuse one shape for their text cells. The colour
 * check is shared by statuses and revisions.
 */
import { isColor } from '#domain/document'
import type { DraftSettings, RevisionOrder, ScriptSettings, SentScriptStyle, Statuses } from '../records'
import {
  flag,
  id,
  list,
  mapOf,
  number,
  object,
  on,
  oneOf,
  optional,
  position,
  record,
  type Shape,
  setOf,
  text,
  textUpTo,
  wholeNumber,
} from '../shape'

/** It becomes part of a style on every member's page. */
export const color: Shape<string> = {
  // The order matters: `??` lets `isColor` run only once the value is known to be a text, which is
  // what makes the cast valid.
  fault: (value) => text.fault(value) ?? (isColor(value as string) ? undefined : ': a colour expected'),
}

/**
 * The colour is required here, whereas an entry of the revision order may leave it out.
 */
const status = record({ key: text, label: text, color, icon: optional(text) })

export const statuses: Shape<Statuses> = record({
  scriptOrder: list(text),
  beatOrder: list(text),
  draftOrder: list(text),
  scriptStatuses: mapOf(status),
  beatStatuses: mapOf(status),
  draftStatuses: mapOf(status),
})

const revisionOrder: Shape<RevisionOrder> = record({
  start: id,
  order: list(id),
  entries: mapOf(record({ id, color: optional(color), label: text, locked: optional(flag), fdxId: optional(text) })),
  fdxActive: optional(text),
})

/**
 * Also used for `pdfSettings` inside the script settings, so an option added or narrowed here
 * changes what both accept.
 */
export const sentScriptStyle: Shape<SentScriptStyle> = record({
  titlePage: optional(flag),
  sceneNumbers: optional(flag),
  noHighlights: optional(flag),
  withAlts: optional(flag),
  withComments: optional(flag),
  font: optional(oneOf('courier_prime', 'courier_prime_sans', 'lmm', 'noto_cjk')),
  watermark: optional(textUpTo(200)),
  showStars: optional(flag),
  colorMode: optional(oneOf('by-revision', 'by-blue', 'none')),
})

/**
 * Inside an optional group the plain fields are still required: `distribution` may be absent, but
 * once given it needs `enabled` and `pdfSettings`.
 */
export const scriptSettings: Shape<ScriptSettings> = record({
  episode: optional(number),
  seriesBible: optional(on),
  schedule: optional(on),
  bibleVariant: optional(on),
  sortNumber: optional(number),
  linkedDraftId: optional(id),
  importedFrom: optional(oneOf('final-draft', 'fountain', 'word', 'pdf', 'text')),
  pageTarget: optional(wholeNumber),
  tags: optional(setOf(text)),
  deskFolder: optional(text),
  revisionOrder: optional(revisionOrder),
  statuses: optional(statuses),
  language: optional(text),
  noteCategories: optional(mapOf(object)),
  exportPresets: optional(list(record({ id, name: text, options: object }))),
  defaultCallSheetTemplateId: optional(id),
  tableRead: optional(record({ narratorVoiceMurf: optional(text), narratorVoiceElevenLabs: optional(text) })),
  distribution: optional(record({ enabled: flag, pdfSettings: sentScriptStyle, lastGroupId: optional(id) })),
})

/**
 * Already optional by itself, so the fields below that use it, such as `header` or `contact`, need
 * no `optional` of their own.
 */
const cell = optional(record({ text, bold: optional(flag), italic: optional(flag), underline: optional(flag) }))
const cells = optional(record({ left: cell, center: cell, right: cell }))

export const draftSettings: Shape<DraftSettings> = record({
  page: optional(
    record({
      firstPageSkip: optional(oneOf(0, 1)),
      introPages: optional(position),
      continuedMarks: optional(flag),
      header: cells,
      footer: cells,
    }),
  ),
  titlePage: optional(
    record({
      writtenBy: optional(text),
      titleBold: optional(flag),
      titleUnderline: optional(flag),
      subtitleBold: optional(flag),
      subtitleUnderline: optional(flag),
      extraInfo: cell,
      contactLeft: cell,
      contact: cell,
      image: optional(record({ imageKey: text, scriptId: id })),
    }),
  ),
  sceneNumbers: optional(object),
  elements: optional(object),
})
