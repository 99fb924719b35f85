import {
  changeMarks,
  childOrder,
  cueParts,
  currentMigration,
  type DocumentState,
  type Links,
  mainOrder,
  newParagraph,
  type OrderPath,
  orderIds,
  type Paragraph,
  paragraphById,
  paragraphsOfOrder,
  type RichText,
  sceneHeadingParts,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { liveCitationOps } from '#domain/notes'
import { applyOps, type OpOf, type ParagraphOp, type TextOp } from '#domain/operations'
import { keyText, valueAt } from '#domain/paths'

const outlineOrder = (section: string): OrderPath => ['document', 'outline', section]
const acts = outlineOrder('acts')

const insert = (orderPath: OrderPath, paragraphs: readonly Paragraph[], after?: Id): ParagraphOp[] =>
  paragraphs.length ? [['insert-paragraphs-after', { orderPath, paragraphs, ...(after && { after }) }]] : []

/** The act that takes beats without a place, before all others. */
export function makeOutlineInbox(state: DocumentState): OpOf<'insert-paragraphs-after'> {
  if (valueAt(state, outlineOrder('inbox'))) throw new Error('The outline still has an inbox of its old form')
  return [
    'insert-paragraphs-after',
    { orderPath: acts, paragraphs: [newParagraph('outline/act', { inbox: true, beats: [] })] },
  ]
}

/** Turns references within the text, one "#" each, into the titles that they stood for, and keeps them as links. */
function replaceReferenceNodes(state: DocumentState, { id, content }: Paragraph): ParagraphOp[] {
  const nodes = (content?.ranges ?? []).filter(({ attrs }) => typeof attrs['container-ref'] === 'string')
  // From the end, so that the places before stay where they are.
  return nodes.toReversed().flatMap(({ start, attrs }): ParagraphOp[] => {
    const target = attrs['container-ref'] as Id
    const title = paragraphById(state, target)?.title?.text
    const textOps: TextOp[] = [{ pos: start, delete: '#', attrs }, ...(title ? [{ pos: start, insert: title }] : [])]
    const reference = keyText(['references', target])
    return [
      ['change-content', { id, textOps }],
      ['set-fields', { id, old: { [reference]: undefined }, new: { [reference]: true } }],
    ]
  })
}

const changeFlags = ['ins', 'del', 'insRevision', 'delRevision', 'moved', 'changed', 'deletionFollows'] as const

/** Takes every tracked change as it stands: all text stays, all traces of who changed it go. */
function clearChangeMarks({ document }: DocumentState): ParagraphOp[] {
  const none = <K extends string>(keys: readonly K[]) => Object.fromEntries(keys.map((key) => [key, undefined]))
  return Object.values(document?.paragraphs ?? {}).flatMap((paragraph): ParagraphOp[] => {
    const { id, content } = paragraph
    const textOps = (content?.ranges ?? [])
      .filter(({ attrs }) => changeMarks.some((mark) => attrs[mark]))
      .map(({ start, end }) => ({ pos: start, retain: end - start, attrs: none(changeMarks) }))
    const flags = changeFlags.filter((flag) => paragraph[flag])
    const old = Object.fromEntries(flags.map((flag) => [flag, paragraph[flag]]))
    return [
      ...(textOps.length ? [['change-content', { id, textOps }] as const] : []),
      ...(flags.length ? [['set-fields', { id, old, new: none(flags) }] as const] : []),
    ]
  })
}

/** Beats, characters, storylines and locations once stood in one list, told apart by a category. */
function sortOutlineItems(state: DocumentState): ParagraphOp[] {
  const items = paragraphsOfOrder(state, ['document', 'outlineItems'])
  if (!items.length) return []
  const converted = (category: string, kind: string, sortField: string, fields: readonly string[]) =>
    items
      .filter((item) => item.category === category)
      .sort((a, b) => Number(a[sortField] ?? 0) - Number(b[sortField] ?? 0))
      .map((item) =>
        newParagraph(kind, {
          withId: item.id,
          content: item.content,
          title: item.title,
          ...Object.fromEntries(
            fields.filter((field) => item[field] !== undefined).map((field) => [field, item[field]]),
          ),
        }),
      )
  const beats = converted('beat', 'outline/beat', 'sortIndex', ['sortIndex', 'color'])
  const act = newParagraph('outline/act', { beats: [], title: { text: 'Act 1' } })
  const [firstAct] = orderIds(state, acts)
  const inbox = firstAct ? undefined : makeOutlineInbox(state)
  const anchor = firstAct ?? inbox?.[1].paragraphs[0]?.id
  return [
    ...(inbox ? [inbox] : []),
    ...items.map((item): ParagraphOp => ['remove-paragraphs-after', { paragraphs: [item], mapOnly: true }]),
    ...insert(outlineOrder('characters'), converted('character', 'outline/character', 'position', ['gender', 'color'])),
    ...insert(outlineOrder('locations'), converted('location', 'outline/location', 'position', [])),
    ...insert(outlineOrder('storylines'), converted('storyline', 'outline/plot', 'position', ['color'])),
    ...(beats.length ? [...insert(acts, [act], anchor), ...insert(childOrder(act.id, 'beats'), beats)] : []),
    ...items.flatMap((item) => replaceReferenceNodes(state, item)),
  ]
}

/** Beats once belonged to acts; now all stand in one order, and the first of each act bears its name. */
function takeBeatsOutOfActs(state: DocumentState): ParagraphOp[] {
  const all = paragraphsOfOrder(state, acts)
  const withBeats = all.slice(1).map((act, index) => ({
    name: act.title?.text.trim() || `Act ${index + 1}`,
    beats: paragraphsOfOrder(state, childOrder(act.id, 'beats')),
  }))
  const headings = withBeats.flatMap(({ beats }) =>
    beats.map(({ id }) => newParagraph('scene', { beatId: id, migrationPlaceholder: true })),
  )
  return [
    // From the last act on, each to the front: so they keep the order in which they are read.
    ...all.toReversed().flatMap(({ id, beats: ids = [] }): ParagraphOp[] => {
      const fromPath = childOrder(id, 'beats')
      return ids.length ? [['paragraphs/move', { ids, fromPath, toPath: outlineOrder('beats') }]] : []
    }),
    ...withBeats.flatMap(({ name, beats: [first] }): ParagraphOp[] =>
      first ? [['set-fields', { id: first.id, old: { act: first.act }, new: { act: name } }]] : [],
    ),
    ...insert(mainOrder, headings, orderIds(state).at(-1)),
  ]
}

const renameBeatLinks = (state: DocumentState): ParagraphOp[] =>
  paragraphsOfOrder(state, ['document', 'notes']).flatMap(({ id, beatLink, beatId }): ParagraphOp[] =>
    beatLink ? [['set-fields', { id, old: { beatLink, beatId }, new: { beatLink: undefined, beatId: beatLink } }]] : [],
  )

/** What a scene names: where it plays, and who speaks. */
function namesByScene(state: DocumentState): Map<Id, Set<string>> {
  const found = new Map<Id, Set<string>>()
  let names = new Set<string>()
  for (const { id, kind, content, character, rightCharacter } of paragraphsOfOrder(state)) {
    if (kind === 'scene') found.set(id, (names = new Set([sceneHeadingParts(content?.text ?? '').location])))
    const cues = kind === 'character' ? [content] : [character, rightCharacter]
    for (const cue of cues) if (cue) names.add(cueParts((cue as RichText).text).name)
  }
  for (const [id, own] of found) found.set(id, new Set([...own].map((name) => name.trim().toLowerCase())))
  return found
}

/**
 * Elements that were tagged because a scene named them once stayed there for ever, as if somebody had given them to it.
 * Whoever does that has begun with the scene; where somebody has, only what it names now is known to be of that kind.
 */
function freeNamedElements(state: DocumentState): ParagraphOp[] {
  const taggings = paragraphsOfOrder(state, ['document', 'production', 'taggings'])
  if (taggings.length === 0) return []
  const scenes = namesByScene(state)
  const nameOf = ({ content }: Paragraph) => content?.text.trim().toLowerCase() ?? ''
  const all = new Set([...scenes.values()].flatMap((names) => [...names]))
  const categories = new Set(taggings.flatMap((tagging) => (all.has(nameOf(tagging)) ? tagging.category : [])))
  return taggings.flatMap((tagging): ParagraphOp[] => {
    const isNamed = (sceneId: Id) =>
      scenes.get(sceneId)?.has(nameOf(tagging)) || !paragraphById(state, sceneId)?.breakdownStatus
    const sceneIds = Object.keys((tagging['sceneIds'] as Links | undefined) ?? {})
    const old = sceneIds.filter((id) => categories.has(tagging.category) && isNamed(id))
    const links = (how: unknown) => Object.fromEntries(old.map((id) => [keyText(['sceneIds', id]), how]))
    return old.length > 0 ? [['set-fields', { id: tagging.id, old: links(true), new: links('named') }]] : []
  })
}

/** Filling the days of a board wrote estimates into its strips. What somebody types first, their scene knows, too. */
function forgetWrittenEstimates({ document }: DocumentState): ParagraphOp[] {
  const { kind, paragraphs = {} } = document ?? {}
  if (kind !== 'schedule') return []
  return Object.values(paragraphs).flatMap(({ id, kind, sheetId, shootDuration }): ParagraphOp[] => {
    const sheet = paragraphs[sheetId as Id]
    return kind === 'schedule/strip' && shootDuration !== undefined && sheet && sheet['shootDuration'] === undefined
      ? [['set-fields', { id, old: { shootDuration }, new: { shootDuration: undefined } }]]
      : []
  })
}

const noChange = () => []

/** What brings an older document to the present form, in order; each step finds what the ones before it left. */
const migrations: readonly ((state: DocumentState) => ParagraphOp[])[] = [
  noChange,
  sortOutlineItems,
  takeBeatsOutOfActs,
  clearChangeMarks,
  noChange,
  clearChangeMarks,
  renameBeatLinks,
  (state) => [...freeNamedElements(state), ...forgetWrittenEstimates(state)],
  liveCitationOps,
]

/** The operations of all steps that a document hasn't had; none when it is up to date. */
export function migrationOps(state: DocumentState): ParagraphOp[] {
  const done = state.document?.migration ?? 0
  if (!state.document || done >= currentMigration) return []
  let migrated = state
  const ops: ParagraphOp[] = []
  for (const migrate of migrations.slice(done)) {
    const step = migrate(migrated)
    migrated = applyOps(migrated, step)
    ops.push(...step)
  }
  return [
    ...ops,
    ['set-fields', { old: { migration: state.document.migration }, new: { migration: currentMigration } }],
  ]
}
