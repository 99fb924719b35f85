/*
 * Renders the page section for switches, tabs, button groups, popovers, context menus and
 * tooltips. Three ways of keeping a value stand side by side: Switches holds its values in local
 * state and passes them down with a setter, the radio group, checkbox and form toggle are given
 * only the key or field that they are bound to, and the popovers either open by themselves or
 * follow a flag here. The keys used for binding have to match those declared for the page's state.
 */
import { useRef, useState } from 'react'
import { type AppEvent, event, view } from '#page/core'
import {
  contextMenuHandler,
  UiAnchoredPopover,
  UiBoundCheckbox,
  UiButtonGroup,
  UiFormToggle,
  UiKitButton,
  UiPopoverToggle,
  UiRadioGroup,
  UiSwitch,
  UiTabs,
  UiTextField,
  UiToggleGroup,
  UiTooltip,
} from '#page/kit'
import { Sample, Section } from '../frame'

/**
 * Makes the event that the menu entries carry, with a text that tells which entry it was.
 */
const pressed = (what: string): AppEvent => event('gallery-pressed', { what })

/**
 * The setters go straight in as onChange, so the types of the states and of the items' values have
 * to agree.
 */
const Switches = view('kit/switches', () => {
  // Drives three switches: the second shows the opposite and flips the same value, so exactly one
  // of the first two is on, and the disabled third follows the first.
  const [on, setOn] = useState(true)
  // The union also names "off", the value of the disabled tab, since the items have to fit the
  // type of the value.
  const [tab, setTab] = useState<'all' | 'mine' | 'shared' | 'off'>('all')
  const [notes, setNotes] = useState<'all' | 'custom' | 'none'>('all')
  const [layout, setLayout] = useState<'rows' | 'cards'>('rows')
  // Shared by two groups with different items. "bold" is in both, so at first the bold icon and
  // the "Notes" button are pressed together, while "italic" means something to the first group
  // only.
  const [marks, setMarks] = useState<readonly string[]>(['bold'])
  return (
    <>
      <Sample name="Switches">
        <UiSwitch checked={on} onChange={setOn} label="Focus mode" />
        <UiSwitch checked={!on} onChange={() => setOn(!on)} size="sm" aria-label="Small" />
        <UiSwitch checked={on} disabled label="Not now" />
      </Sample>
      <Sample name="Tabs">
        <UiTabs
          aria-label="Files"
          value={tab}
          onChange={setTab}
          items={[
            { value: 'all', label: 'All Files' },
            { value: 'mine', label: 'My Files', count: 3 },
            { value: 'shared', label: 'Shared With Me' },
            { value: 'off', label: 'Not yet', disabled: true },
          ]}
        />
      </Sample>
      <Sample name="One of a few">
        <UiToggleGroup
          aria-label="Notes"
          value={notes}
          onChange={setNotes}
          items={[
            { value: 'all', label: 'All' },
            { value: 'custom', label: 'Custom' },
            { value: 'none', label: 'None' },
          ]}
        />
        <UiToggleGroup
          aria-label="Layout"
          value={layout}
          onChange={setLayout}
          items={[
            { value: 'rows', icon: 'phosphor/list', tooltip: 'Rows' },
            { value: 'cards', icon: 'phosphor/squares-four', tooltip: 'Cards' },
          ]}
        />
      </Sample>
      <Sample name="Any number">
        <UiButtonGroup
          aria-label="Text"
          value={marks}
          onChange={setMarks}
          items={[
            { value: 'bold', icon: 'phosphor/text-b', tooltip: 'Bold' },
            { value: 'italic', icon: 'phosphor/text-italic', tooltip: 'Italic' },
            { value: 'underline', icon: 'phosphor/text-underline', tooltip: 'Underline' },
          ]}
        />
        <UiButtonGroup
          aria-label="Parts"
          size="sm"
          variant="default"
          spacing={1}
          value={marks}
          onChange={setMarks}
          items={[
            { value: 'bold', label: 'Notes' },
            { value: 'beats', label: 'Beats' },
            { value: 'off', label: 'Scenes', disabled: true },
          ]}
        />
      </Sample>
    </>
  )
})

/**
 * Takes the view's context as well, because contextMenuHandler needs it to build the handler for
 * the right click.
 */
const Popovers = view('kit/popovers', (_props, context) => {
  // Points at the element around the button, which the anchored popover is placed beside. It is
  // null until the first render is in the page, and the popover starts closed.
  const anchor = useRef<HTMLDivElement>(null)
  // The button only ever opens; closing comes back through the popover's onClose. UiPopoverToggle
  // needs no such flag, as it gets its trigger and looks after the rest.
  const [open, setOpen] = useState(false)
  // The menu's entries are data: one with a label and an event, a separator, and one whose own
  // items make a submenu. An entry names the event to send and has no callback.
  return (
    <>
      <Sample name="Popovers">
        <UiPopoverToggle trigger={<UiKitButton variant="outline" label="Rename" caret />} className="tw:p-3">
          <UiTextField label="Name" initialValue="Main Draft" className="tw:w-64" />
        </UiPopoverToggle>
        <div ref={anchor}>
          <UiKitButton variant="outline" label="Beside me" onClick={() => setOpen(true)} />
        </div>
        <UiAnchoredPopover open={open} anchor={anchor} onClose={() => setOpen(false)} side="right" className="tw:p-3">
          A few words about the button.
        </UiAnchoredPopover>
      </Sample>
      <Sample name="Right click">
        {/* biome-ignore lint/a11y/noStaticElementInteractions: a place to click on */}
        <div
          data-testid="right-click"
          className="tw:rounded-md tw:bg-light-ui-off tw:p-4"
          onContextMenu={contextMenuHandler(context, [
            { label: 'Copy', icon: 'phosphor/copy', shortcut: { mod: true, key: 'c' }, event: pressed('copy') },
            { separator: true },
            { label: 'Move to', items: [{ label: 'Stash', event: pressed('stash') }] },
          ])}
        >
          A line of a script
        </div>
      </Sample>
    </>
  )
})

/**
 * Puts the stateful views between samples that need no state here. The form field is called
 * "hidden" while its label says "Shown", hence inverse. In the tips, "as const" keeps the four
 * sides as literal types, which the tooltip's side asks for, and the same word serves as key and
 * label.
 */
export const Toggles = () => (
  <Section title="Toggles and popovers">
    <Switches />
    <Sample name="One of several">
      <UiRadioGroup
        aria-label="Page breaks"
        valueKey="gallery"
        defaultValue="auto"
        items={[
          { value: 'auto', label: 'Automatic', description: 'Pages end where the text does.' },
          { value: 'locked', label: 'Locked', description: 'Pages keep their numbers.' },
          { value: 'none', label: 'None' },
        ]}
      />
    </Sample>
    <Sample name="Bound to the state">
      <UiBoundCheckbox flagKey="gallery-flag" label="A flag" />
      <UiFormToggle form="gallery" field="hidden" inverse label="Shown" />
    </Sample>
    <Popovers />
    <Sample name="Tips">
      {(['top', 'right', 'bottom', 'left'] as const).map((side) => (
        <UiKitButton key={side} variant="outline" label={side} tooltip={{ label: `At the ${side}`, side }} />
      ))}
      <UiTooltip label="A longer text that wraps, since it says more than a name would." maxWidth={200} light>
        <span>In the page’s theme</span>
      </UiTooltip>
    </Sample>
  </Section>
)
