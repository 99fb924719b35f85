/*
 * Renders the page section that shows the kit's choosers for colours, notes, people and list
 * entries at work on sample data. Picking puts four views together, and these keep what is chosen
 * in local state: a kit component gets the current value, reports a change through a callback, and
 * the callback stores it for the next render. Samples that share a state, such as the two for
 * people, follow each other's choices. The pick list stores nothing and sends an event through
 * window.system instead, so that global has to be set before an entry is chosen.
 */
import { useState } from 'react'
import { type AppEvent, event, view } from '#page/core'
import {
  type ContactChoice,
  contactKey,
  UiAutocompleteInput,
  UiAutocompleter,
  UiColorDot,
  UiColorPalette,
  UiColorPicker,
  UiCombobox,
  UiContactSelect,
  UiContactsList,
  UiKitButton,
  UiNotesPicker,
  UiPickList,
  UiPopoverToggle,
} from '#page/kit'
import { Sample, Section } from '../frame'

/**
 * Wraps a text in the gallery's event. Below, a chosen entry sends its bare label and a created
 * one the label after "new ", which keeps the two apart in the history.
 */
const pressed = (what: string): AppEvent => event('gallery-pressed', { what })

/**
 * The order counts: headings and tags take their ids or texts from the index, and the inline
 * combobox takes the first four and disables index 2, "HARBOUR WALL".
 */
const places = [
  'TIDE OFFICE',
  'SEABED ROAD',
  'HARBOUR WALL',
  'CHAPEL',
  'NET LOFT',
  'FERRY',
  'ISLAND QUAY',
  'TOLL HOUSE',
]
/**
 * Index 0 gives "EXT. TIDE OFFICE 1" and index 9 gives "INT. SEABED ROAD 10". The running number
 * keeps labels unique although the places repeat after eight. Built once with the module, so
 * renders share one array.
 */
const headings = Array.from({ length: 10_000 }, (_, index) => ({
  id: String(index),
  label: `${index % 2 ? 'INT.' : 'EXT.'} ${places[index % places.length]} ${index + 1}`,
}))

/**
 * The ids are the indexes "0" to "3"; the last note has an empty title, to show an entry without a
 * text.
 */
const notes = ['The bell rings twice', 'Ask Ines about the ledger', 'Tide tables', ''].map((title, index) => ({
  id: String(index),
  title,
}))

/**
 * Covers the shapes that a choice can have: an account, a contact or a group with members, with
 * and without an email, colour or description.
 */
const contacts: ContactChoice[] = [
  { accountId: 'a', name: 'Samuel Okafor', email: 'samuel@example.org', color: 'magenta' },
  { accountId: 'b', name: 'Noor Haddad', email: 'noor@example.org', color: 'teal' },
  { accountId: 'XmvwAP', name: 'Assistant' },
  { contactId: 'c', name: 'Jon Vik', email: 'jon@example.org', description: 'Gaffer' },
  { contactId: 'd', name: 'Without address' },
  {
    groupId: 'g',
    name: 'Camera',
    members: [{ email: 'one@example.org' }, { email: 'two@example.org' }, { email: 'x@example.org' }],
  },
]

/**
 * One selection feeds both samples, so a person ticked in the list also turns up in the invitation
 * field.
 */
const People = view('kit/people', () => {
  // Starts with an entry that is no email address and isn't among the choices, so the samples also
  // show how they draw such a one.
  const [selection, setSelection] = useState<readonly ContactChoice[]>([{ email: 'wrong' }])
  // Compares by contactKey and not by object, so an entry goes even if the component hands back an
  // equal copy of it.
  const remove = (entry: ContactChoice) =>
    setSelection((old) => old.filter((other) => contactKey(other) !== contactKey(entry)))
  const shared = {
    choices: contacts,
    selection,
    // Appends to the latest state, so the selection keeps the order of choosing and two additions
    // before a render both count.
    onAdd: (entry: ContactChoice) => setSelection((old) => [...old, entry]),
    onRemove: remove,
  }
  return (
    <>
      <Sample name="Invite people">
        <div className="tw:w-100">
          <UiContactSelect {...shared} />
        </div>
      </Sample>
      <Sample name="Tick people">
        <UiContactsList {...shared} className="tw:w-80 tw:max-w-full" />
      </Sample>
    </>
  )
})

/**
 * Serves the picker with one handler for adding and removing, since toggling works out from the
 * set which of the two is meant.
 */
const Notes = view('kit/notes', () => {
  const [selection, setSelection] = useState<ReadonlySet<string>>(new Set(['1']))
  // Builds a new Set, because React skips the render when it gets the same object back. From
  // {"1"}, toggling "2" gives {"1", "2"}, and toggling "1" gives an empty set.
  const toggle = (id: string) =>
    setSelection((old) => new Set(old.has(id) ? [...old].filter((other) => other !== id) : [...old, id]))
  return (
    <div className="tw:w-100">
      <UiNotesPicker items={notes} selection={selection} onAdd={toggle} onRemove={toggle} />
    </div>
  )
})

const Colors = view('kit/colors', () => {
  // A colour by name, or undefined for none; the dot and the palette share it.
  const [color, setColor] = useState<string | undefined>('purple')
  // Kept apart from the named colour, since the free picker works with hex values.
  const [free, setFree] = useState('#7758d4')
  return (
    <>
      <Sample name="Colours">
        <UiColorDot color={color} onChange={setColor} />
      </Sample>
      <Sample name="Palette">
        <UiColorPalette color={color} onChange={setColor} className="tw:w-56" />
      </Sample>
      <Sample name="Any colour">
        <UiPopoverToggle trigger={<UiKitButton variant="outline" label="Choose" caret />}>
          <UiColorPicker color={free} onChange={setFree} presets={['#7758d4', '#fa5252', '#40c057']} />
        </UiPopoverToggle>
      </Sample>
    </>
  )
})

const Lists = view('kit/lists', () => {
  // An id from headings: "2" stands for "EXT. HARBOUR WALL 3".
  const [scene, setScene] = useState<string | undefined>('2')
  // Holds what is typed as well as what is chosen. The suggestions come from the search registered
  // as "gallery", whose items carry a label; that label replaces the text on choosing.
  const [location, setLocation] = useState('')
  // Ids of tags, which are indexes in places, so "SEABED ROAD" is ticked at first.
  const [ticked, setTicked] = useState<ReadonlySet<string>>(new Set(['1']))
  // The combobox wants value and label, so the headings are mapped for it; the pick list takes
  // them as they are and learns from labelKey which field to show.
  return (
    <>
      <Sample name="Combobox with 10,000 entries">
        <UiCombobox
          aria-label="Scene"
          className="tw:w-72"
          value={scene}
          onChange={setScene}
          options={headings.map(({ id, label }) => ({ value: id, label }))}
        />
      </Sample>
      <Sample name="Longer entries">
        <UiPickList
          large
          width={224}
          items={[
            'The tide tables of the last forty years, bound in oilcloth and never once opened since',
            'A letter to the harbour master',
          ]}
          placeholder="Search references..."
          onClose={() => undefined}
        />
      </Sample>
      <Sample name="A choice in its place">
        <div className="tw:w-56 tw:rounded-lg tw:shadow-small">
          <UiCombobox
            inline
            aria-label="Place"
            groupLabel="Places"
            filterPlaceholder="Find a place..."
            options={places.slice(0, 4).map((label, index) => ({ value: label, label, disabled: index === 2 }))}
          />
        </div>
      </Sample>
      <Sample name="Suggestions from elsewhere">
        <UiAutocompleteInput
          searchId="gallery"
          label="Location"
          value={location}
          onChange={setLocation}
          onChoose={(item) => setLocation((item as { label: string }).label)}
          className="tw:w-64"
        />
      </Sample>
      <Sample name="Pick list">
        <UiPickList
          items={headings}
          labelKey="label"
          initialCount={20}
          limit={50}
          maxHeight={160}
          creatable
          kindName="scene"
          highlightMatches
          onClose={() => undefined}
          onSelect={({ label }) => window.system.dispatch(pressed(label))}
          onCreate={({ label }) => window.system.dispatch(pressed(`new ${label}`))}
        />
      </Sample>
      <Sample name="Tags">
        <UiAutocompleter
          items={places.map((label, index) => ({ id: String(index), label }))}
          labelKey="label"
          kindName="tags"
          createKind="tag"
          maxHeight={160}
          selectedIds={ticked}
          onClose={() => undefined}
          onCreate={(label) => window.system.dispatch(pressed(`new ${label}`))}
          onSelect={({ id }) =>
            setTicked((old) => new Set(old.has(id) ? [...old].filter((other) => other !== id) : [...old, id]))
          }
        />
      </Sample>
    </>
  )
})

/**
 * Notes gets its Sample here because its view brings none; the other views name their own samples.
 */
export const Picking = () => (
  <Section title="Picking">
    <Colors />
    <Sample name="Notes to leave out">
      <Notes />
    </Sample>
    <People />
    <Lists />
  </Section>
)
