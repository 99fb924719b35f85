import { paragraphById, paragraphPlainText } from '#domain/document'
import type { Id } from '#domain/ids'
import { deleteOps, insertOps, set, type TextOp } from '#domain/operations'
import { addElementOps, beatOrder, idOfNewElement, type StoryElementKind } from '#domain/outline'
import { defineEvents, defineSubscriptions, type ViewContext, view } from '#page/core'
import { textElementId } from '#page/editor'
import { UiAnchoredPopover, UiAutocompleter } from '#page/kit'

/** What somebody looks for who has typed "#" or "[[" on a card. */
export type CardPick =
  | { beatId: Id; field: 'title' | 'content'; for: 'references' }
  /** The brackets at the offset give way to the name of what is picked. */
  | { beatId: Id; field: 'title' | 'content'; for: 'link'; offset: number }

interface Choice {
  id: Id
  label: string
  kind?: StoryElementKind
  canBeLinked?: boolean
}

declare module '#page/core' {
  interface UiState {
    cardPick?: CardPick | undefined
  }
  interface Subscriptions {
    'card-pick': () => CardPick | undefined
  }
  interface Events {
    /** Without a pick it closes, and the caret is back in the text. */
    'pick-for-card': { pick?: CardPick }
    /** A name that only the script has becomes an element of the story. */
    'link-from-card': { pick: CardPick & { for: 'link' }; choice: Choice }
  }
}

const brackets = '[['

export const events = defineEvents({
  'pick-for-card': ({ db }, { pick }) => {
    const before = db.ui.cardPick
    if (pick || !before) return { dbUpdates: [set(['ui', 'cardPick'], pick)] }
    const { beatId, field } = before
    return {
      dbUpdates: [set(['ui', 'cardPick'], undefined)],
      dispatchAfter: [
        [
          'focus-paragraph',
          {
            paragraphId: beatId,
            orderPath: beatOrder,
            field,
            offset: before.for === 'link' ? before.offset + brackets.length : 'end',
          },
        ],
      ],
    }
  },
  'link-from-card': ({ db }, { pick: { beatId, field, offset }, choice }) => {
    const { kind, label: title } = choice
    const beat = paragraphById(db, beatId)
    const isKnown = paragraphById(db, choice.id) !== undefined
    if (!beat || !(isKnown || kind)) return undefined
    const targetId = isKnown || !kind ? choice.id : idOfNewElement(db, kind, title)
    const isThere = paragraphPlainText(beat, field).startsWith(brackets, offset)
    const link = { text: title, ranges: [{ start: 0, end: title.length, attrs: { 'paragraph-link': targetId } }] }
    const textOps: TextOp[] = [...(isThere ? deleteOps(offset, { text: brackets }) : []), ...insertOps(offset, link)]
    return {
      docOps: [
        ...(isKnown || !kind ? [] : addElementOps(db, kind, { withId: targetId, title })),
        ['change-content', { id: beatId, field, parentOrder: beatOrder, textOps }],
      ],
      dbUpdates: [set(['ui', 'cardPick'], undefined)],
      dispatchAfter: [
        ['focus-paragraph', { paragraphId: beatId, orderPath: beatOrder, field, offset: offset + title.length }],
      ],
    }
  },
})

export const subscriptions = defineSubscriptions({ 'card-pick': () => ['ui', 'cardPick'] })

const kinds = ['characters', 'storylines', 'locations'] as const

const elements = ({ subscribe }: ViewContext): Choice[] =>
  kinds.flatMap((kind) =>
    subscribe('story-elements', kind).map(({ id, name, ofSeries }) => ({
      id: id ?? `${kind} ${name}`,
      label: name,
      kind,
      canBeLinked: !ofSeries,
    })),
  )

/** Under the text that asked for it. */
export const CardPicker = view('editor.components.outline/card-picker', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const pick = subscribe('card-pick')
  if (!pick) return null
  const { beatId, field } = pick
  const close = () => dispatch(['pick-for-card', {}])
  const beatsAndNotes = (): Choice[] =>
    subscribe('containers').flatMap(({ id, name }) => (id === beatId ? [] : [{ id, label: name }]))
  const references = subscribe('beat-references', beatId) ?? {}
  return (
    <UiAnchoredPopover
      open
      anchor={() => document.getElementById(textElementId(beatId, field))}
      onClose={close}
      aria-label={translate('outline.pick', 'Refer to')}
    >
      {pick.for === 'references' ? (
        <UiAutocompleter<Choice>
          items={elements(context)}
          labelKey="label"
          selectedIds={new Set(Object.keys(references))}
          onSelect={({ label, kind = 'storylines' }) => dispatch(['refer-to-element', { beatId, kind, name: label }])}
          createKind={translate('outline.storyline', 'storyline')}
          onCreate={(name) => dispatch(['refer-to-element', { beatId, kind: 'storylines', name }])}
          onClose={close}
        />
      ) : (
        <UiAutocompleter<Choice>
          items={[...beatsAndNotes(), ...elements(context).filter(({ canBeLinked }) => canBeLinked)]}
          labelKey="label"
          closeAfterChoosing
          onSelect={(choice) => dispatch(['link-from-card', { pick, choice }])}
          onClose={(item) => !item && close()}
        />
      )}
    </UiAnchoredPopover>
  )
})
