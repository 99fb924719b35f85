import { event, type ViewContext, view } from '#page/core'
import { textElementId } from '#page/editor'
import { UiAnchoredPopover, UiAutocompleter } from '#page/kit'
import type { Choice } from './card-pick'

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
export const CardPicker = view('outline/card-picker', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const pick = subscribe('card-pick')
  if (!pick) return null
  const { beatId, field } = pick
  const close = () => dispatch(event('pick-for-card', {}))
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
          onSelect={({ label, kind = 'storylines' }) =>
            dispatch(event('refer-to-element', { beatId, kind, name: label }))
          }
          createKind={translate('outline.storyline', 'storyline')}
          onCreate={(name) => dispatch(event('refer-to-element', { beatId, kind: 'storylines', name }))}
          onClose={close}
        />
      ) : (
        <UiAutocompleter<Choice>
          items={[...beatsAndNotes(), ...elements(context).filter(({ canBeLinked }) => canBeLinked)]}
          labelKey="label"
          closeAfterChoosing
          onSelect={(choice) => dispatch(event('link-from-card', { pick, choice }))}
          onClose={(item) => !item && close()}
        />
      )}
    </UiAnchoredPopover>
  )
})
