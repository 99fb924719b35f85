/*
 * Registers the calls by which writers have a language model reword a paragraph or work on a
 * longer task, and a query that says which model answers. A rewording asks the model in `prepare`
 * and only then, in `run`, puts the result into the draft as a further alternate. A task goes the
 * other way round: its step is stored in the document first, and the work starts afterwards. Both
 * reach the draft through `publishChange`, based on the version the draft has at that moment.
 */
import {
  type AiStep,
  type AiTask,
  type CheckId,
  paragraphChecks,
  quickEdits,
  type ReworkingId,
  requestText,
  selectionIn,
  styleGuide,
  taskLabel,
} from '#domain/assistant'
import {
  childOrder,
  makeAlternate,
  mapTexts,
  paragraphById,
  type RichText,
  richTextOf,
  wholePlainText,
} from '#domain/document'
import { newId } from '#domain/ids'
import { keyText } from '#domain/paths'
import { both, flag, id, list, oneOf, optional, record, type Shape, text, textUpTo, tuple, upTo } from '#protocol/shape'
import { richText } from '#protocol/shapes/rich-text'
import { topic } from '#protocol/shapes/topics'
import { signedIn, writable } from '../access'
import { editSpeeches } from '../assistant/paragraph-edits'
import { stopTask } from '../assistant/task-log'
import { runTask } from '../assistant/tasks'
import { call, query } from '../call'
import { invalid } from '../refusal'
import { publishChange } from '../sync/publish'

const [longestRequest, longestQuote] = [10_000, 20_000]

/** What somebody asks in plain words. */
export const request = both(richText, record({ text: textUpTo(longestRequest) })) as Shape<RichText>

const surroundings = textUpTo(500_000)
const selected = record({ field: text, before: surroundings, after: surroundings })

const quickEdit = oneOf(...quickEdits.map((edit) => edit.id))
/**
 * A list can be no longer than the number of known checks, and each entry has to be the id of one
 * of them.
 */
export const checks = upTo(paragraphChecks.length, list(oneOf(...paragraphChecks.map((each) => each.id))))

interface Wished {
  baseAlternateId?: string
  improve?: boolean
  presetId?: (typeof quickEdits)[number]['id']
  instruction?: string
  checks?: CheckId[]
}

/** What is to be done, and what stands above the wording that comes of it. */
function wishIn({ baseAlternateId, improve, presetId, instruction, checks }: Wished) {
  // The first wish that holds wins: checks, then an instruction, then a quick edit, then a
  // reworking. An empty list of checks or an instruction of nothing but spaces falls through to
  // the next.
  if (checks?.length) return { wish: { checks }, fields: { aiEdits: checks } }
  if (instruction?.trim()) return { wish: { instruction }, fields: { aiRequest: instruction.trim() } }
  // `improve` counts only together with a base alternate. A base alone gives 'vary', a base with
  // `improve` gives 'improve', and a `presetId` overrides either.
  const reworking: ReworkingId | undefined = baseAlternateId ? (improve ? 'improve' : 'vary') : undefined
  const edit = presetId ?? reworking
  if (!edit) throw invalid('Please say what is to change.')
  return { wish: { edit }, fields: { aiEdits: [edit] } }
}

export const assistantCalls = [
  call('generate-ai-alternate', {
    params: record({
      topic,
      paragraphId: id,
      sessionKey: id,
      baseAlternateId: optional(id),
      improve: optional(flag),
      presetId: optional(quickEdit),
      instruction: optional(textUpTo(longestRequest)),
      checks: optional(checks),
      selection: optional(selected),
    }),
    right: writable(),
    async prepare({ services, accountId }, params, { draft }) {
      const document = services.drafts.document(draft.id)
      const paragraph = paragraphById({ document }, params.paragraphId)
      // The wording to start from may be an alternate, while `paragraph` stays the one that the
      // new alternate is hung on.
      const text = params.baseAlternateId ? paragraphById({ document }, params.baseAlternateId) : paragraph
      // Called before the model is asked, so a request without any wish is refused without
      // spending a model call.
      const { wish } = wishIn(params)
      if (!paragraph || !text || !wholePlainText(text).trim()) throw invalid('There is no text here yet.')
      const selection = params.selection ?? selectionIn(document, paragraph, params.sessionKey)
      const wording = await services.models.carryOut(accountId, params.sessionKey, (ask) =>
        editSpeeches(ask, text, wish, styleGuide(document), selection),
      )
      return { wording, selection }
    },
    run(context, params, { draft }, { wording, selection }) {
      const { accountId, services } = context
      // The document is read again because others may have edited the draft while the model was
      // working; what `prepare` saw may be out of date.
      const document = services.drafts.document(draft.id)
      const paragraph = paragraphById({ document }, params.paragraphId)
      // Somebody may have deleted it meanwhile.
      if (!wording || !paragraph) return {}
      const { fields } = wishIn(params)
      // Fields for which the wording holds nothing keep the paragraph's present text.
      const reworded = mapTexts(paragraph, (text, field) => richTextOf(wording, field) ?? text)
      const alternate = makeAlternate(reworded, undefined, {
        ...fields,
        withId: newId(),
        createdAt: Date.now(),
        aiSession: params.sessionKey,
        ...(selection && { aiSelection: selection }),
      })
      // The new alternate goes behind the last one. Without any alternates `after` is undefined
      // and is left out of the operation.
      const after = paragraph.alts?.at(-1)
      const orderPath = childOrder(paragraph.id, 'alts')
      const baseId = services.drafts.version(draft.id)
      publishChange(context, draft, {
        messageId: newId(),
        accountId,
        baseId,
        ops: [[['insert-paragraphs-after', { ...(after && { after }), orderPath, paragraphs: [alternate] }]]],
      })
      return { alternateId: alternate.id }
    },
  }),
  call('ai-task-command', {
    params: record({
      topic,
      sessionId: optional(id),
      command: request,
      quote: optional(textUpTo(longestQuote)),
      intent: optional(oneOf('research')),
      caretId: optional(id),
      checks: optional(checks),
    }),
    right: writable(),
    run(context, { topic, sessionId = newId(), command, ...more }, { draft }) {
      const { accountId, services } = context
      // Comes before anything is published, so if it throws, no step is left in the document.
      services.models.demand(accountId)
      if (!command.text.trim()) throw invalid('Please say what you want to know.')
      const document = services.drafts.document(draft.id)
      const now = Date.now()
      const step: AiStep = {
        kind: 'request',
        since: now,
        until: now,
        content: command,
        ...(more.quote && { quote: more.quote }),
        ...(more.checks && { checks: more.checks }),
      }
      const stepId = newId()
      const task: AiTask = { label: taskLabel(requestText(document, command)), since: now, steps: { [stepId]: step } }
      // A known session gets one more step, at the path aiTasks, sessionId, steps, stepId. For a
      // new one the whole task is written at aiTasks, sessionId, with this step already inside.
      const [key, value] = document.aiTasks?.[sessionId] ? [['steps', stepId], step] : [[], task]
      publishChange(context, draft, {
        messageId: newId(),
        accountId,
        baseId: services.drafts.version(draft.id),
        ops: [[['set-fields', { old: {}, new: { [keyText(['aiTasks', sessionId, ...key])]: value } }]]],
      })
      const wish = { ...more, topic, taskId: sessionId, stepId, request: command }
      // The promise is not awaited, so the caller gets the `sessionId` without waiting for the
      // task to end.
      context.afterwards(() => void runTask(context, wish))
      return { sessionId }
    },
  }),
  call('stop-ai-task', {
    params: record({ topic, taskId: id }),
    right: writable(),
    run: (context, { taskId }, { draft }) => stopTask(context, draft, taskId),
  }),
  call('stop-assistant', {
    params: record({ key: id }),
    right: signedIn,
    // The account id comes from the context and not from the params, so callers can't name
    // somebody else's account.
    run: ({ services, accountId }, { key }) => void services.models.stop(accountId, key),
  }),
]

export const assistantQueries = [
  query('ai-model', tuple(), (context) => {
    signedIn(context)
    return context.services.models.about
  }),
]
