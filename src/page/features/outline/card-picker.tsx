import { paragraphById, paragraphPlainText } from '#domain/document'
import type { Id } from '#domain/ids'
import { deleteOps, insertOps, set, type TextOp } from '#domain/operations'
import { beatOrder, type StoryElementKind } from '#domain/outline'
import { defineEvents, defineSubscriptions, type ViewContext, view } from '#page/core'
import { textElementId } from '#page/editor'
import { UiAnchoredPopover, UiAutocompleter } from '#page/kit'

/** What somebody looks for who has typed "#" or "[[" on a card. */
export type CardPick =
  | { beatId: Id; field: 'title' | 'content'; for: 'references' }
  /** The brackets at the offset give way to the name of what is picked. */
  | { beatId: Id; field: 'title' | 'content'; for: 'link'; offset: number }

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
    'link-from-card': { pick: CardPick & { for: 'link' }; targetId: Id }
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
  'link-from-card': ({ db }, { pick: { beatId, field, offset }, targetId }) => {
    const [beat, target] = [paragraphById(db, beatId), paragraphById(db, targetId)]
    const title = target && paragraphPlainText(target, 'title').trim()
    if (!beat || !title) return undefined
    const isThere = paragraphPlainText(beat, field).startsWith(brackets, offset)
    const link = { text: title, ranges: [{ start: 0, end: title.length, attrs: { 'paragraph-link': targetId } }] }
    const textOps: TextOp[] = [...(isThere ? deleteOps(offset, { text: brackets }) : []), ...insertOps(offset, link)]
    return {
      docOps: [['change-content', { id: beatId, field, parentOrder: beatOrder, textOps }]],
      dbUpdates: [set(['ui', 'cardPick'], undefined)],
      dispatchAfter: [
        ['focus-paragraph', { paragraphId: beatId, orderPath: beatOrder, field, offset: offset + title.length }],
      ],
    }
  },
})

export const subscriptions = defineSubscriptions({ 'card-pick': () => ['ui', 'cardPick'] })

interface Choice {
  id: Id
  label: string
  kind?: StoryElementKind
  canBeLinked?: boolean
}

const kinds = ['characters', 'storylines', 'locations'] as const

const elements = ({ subscribe }: ViewContext): Choice[] =>
  kinds.flatMap((kind) =>
    subscribe('story-elements', kind).map(({ id, name, ofSeries }) => ({
      id: id ?? `${kind} ${name}`,
      label: name,
      kind,
      canBeLinked: id !== undefined && !ofSeries,
    })),
  )

/** Under the text that asked for it. */
export const CardPicker = view('editor.components.outline/card-picker', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const pick = subscribe('card-pick')
  if (!pick) return null
  const { beatId, field } = pick
  const close = () => dispatch(['pick-for-card', {}])
  const beats = (): Choice[] =>
    subscribe('beat-ids').flatMap((id) => {
      const label = subscribe('paragraph-text', id, 'title')?.text.trim()
      return label && id !== beatId ? [{ id, label }] : []
    })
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
          items={[...beats(), ...elements(context).filter(({ canBeLinked }) => canBeLinked)]}
          labelKey="label"
          closeAfterChoosing
          onSelect={({ id }) => dispatch(['link-from-card', { pick, targetId: id }])}
          onClose={(item) => !item && close()}
        />
      )}
    </UiAnchoredPopover>
  )
})
