import { event, type ViewContext, view } from '#page/core'
import { type MenuItem, UiDropdown, UiKitButton } from '#page/kit'
import { BesideSelection } from '../../workspace'

/** What can become of selected text. */
const choices = ({ subscribe, translate }: ViewContext) =>
  [
    {
      label: translate('notes.turn-into-note', 'Turn into New Note'),
      icon: 'phosphor/note',
      event: event('turn-into-note', {}),
    },
    {
      label: subscribe('prose-edition?')
        ? translate('notes.turn-into-block', 'Turn into Block')
        : translate('notes.turn-into-beat', 'Turn into Beat'),
      icon: 'elements/beat',
      event: event('turn-into-note', { asBeat: true }),
    },
  ] as const satisfies readonly MenuItem[]

const isWanted = ({ subscribe }: ViewContext): boolean => {
  const { place, field, marks } = subscribe('focus-state') ?? {}
  return (
    place === 'notes' &&
    field === 'content' &&
    subscribe('can-edit-topic?') &&
    subscribe('text-selected?') &&
    marks?.link === undefined &&
    marks?.['paragraph-link'] === undefined
  )
}

/** Words of a source go into a note of one's own; from another note beside it, too. */
function quotation({ subscribe, translate }: ViewContext) {
  const owner = subscribe('focus-state')?.orderPath[2] ?? ''
  const main = subscribe('open-note-id')
  const sends = subscribe('secondary-note-open?') && main !== undefined && main !== owner
  if (!sends && !subscribe('paragraph-by-id', owner)?.source) return []
  const label = sends
    ? translate('sources.send', 'Send to main note')
    : translate('sources.extract', 'Extract Quotation')
  return [{ label, icon: 'phosphor/quotes', event: event('extract-quotation') }] as const
}

/** More than the writer knows about it. */
const research = ({ subscribe, translate }: ViewContext) =>
  subscribe('ai-available?') && !subscribe('block-selected?')
    ? ([
        {
          label: translate('notes.delve', 'Delve deeper'),
          icon: 'phosphor/magic-wand',
          event: event('delve-deeper'),
        },
      ] as const)
    : []

/** Under a selection in a note. */
export const SelectionMenu = view('notes/selection-menu', (_props, context) =>
  isWanted(context) ? (
    <BesideSelection side="bottom">
      <div
        role="toolbar"
        aria-orientation="vertical"
        aria-label={context.translate('notes.selected', 'Selected text')}
        className="tw:flex tw:flex-col tw:p-1"
      >
        {[...choices(context), ...research(context), ...quotation(context)].map(({ label, icon, event }) => (
          <UiKitButton
            key={label}
            variant="quiet"
            size="sm"
            icon={icon}
            label={label}
            event={event}
            keepFocus
            className="tw:justify-start"
          />
        ))}
      </div>
    </BesideSelection>
  ) : null,
)

/** The same for the script, among the tools of its text. */
export const TurnIntoTool = view('notes/turn-into-tool', (_props, context) => {
  const { subscribe, translate } = context
  return (
    <UiDropdown
      icon="phosphor/note"
      size={subscribe('narrow-screen?') ? 'touch' : 'sm'}
      tooltip={{ label: translate('notes.turn-into', 'Turn into a note or a beat'), side: 'top' }}
      side="top"
      sideOffset={8}
      disabled={!subscribe('text-selected?')}
      finalFocus={false}
      items={choices(context)}
    />
  )
})
