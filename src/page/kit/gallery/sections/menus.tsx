/*
 * Shows dropdown menus, selects and empty states. Menu items either carry an event, which reports
 * the press under a word of its own, or run a click handler that changes local state. That state
 * flows back into the items as `checked` and into the button's label. The selects share one list
 * of options, and two of them share one value as well.
 */
import { useState } from 'react'
import { type AppEvent, event, view } from '#page/core'
import { coloredMenuItems, UiDropdown, UiEmptyState, UiKitButton, UiSelect } from '#page/kit'
import { Sample, Section } from '../frame'

/**
 * Used for hovering as well as pressing: the Project item sends 'over project' as its hoverEvent
 * and 'project' as its event, so the two can be told apart.
 */
const pressed = (what: string): AppEvent => event('gallery-pressed', { what })

/**
 * Only the second dropdown depends on state; the others are fixed lists. In the last one,
 * coloredMenuItems returns several items, which are spread among the handwritten ones. Its
 * callback turns an id into an event, so 'b' gives 'category b'.
 */
const Menu = view('kit/menu', () => {
  const [stars, setStars] = useState(true)
  // Holds one of the keys listed in the sort menu. A value outside that list would leave all the
  // radio items unchecked.
  const [sort, setSort] = useState('edited')
  return (
    <>
      <UiDropdown
        label="Create"
        variant="outline"
        items={[
          { label: 'Script', icon: 'phosphor/file-text', shortcut: { mod: true, key: 'n' }, event: pressed('script') },
          { label: 'Project', icon: 'phosphor/folder', event: pressed('project'), hoverEvent: pressed('over project') },
          { separator: true },
          {
            label: 'Import…',
            icon: 'phosphor/upload-simple',
            description: 'PDF, Fountain, text',
            event: pressed('import'),
          },
          {
            label: 'From a template',
            icon: 'phosphor/stack',
            items: [
              { label: 'Film', event: pressed('film') },
              { label: 'Television', event: pressed('television'), beta: true },
            ],
          },
          { label: 'Nothing to run', icon: 'phosphor/prohibit' },
          { separator: true },
          { label: 'Delete', icon: 'phosphor/trash', destructive: true, event: pressed('delete') },
        ]}
      />
      <UiDropdown
        label={`Sort by ${sort}`}
        items={[
          { header: true, label: 'Sort by' },
          ...['edited', 'created', 'title'].map((key) => ({
            label: key,
            radio: true,
            checked: sort === key,
            // Each item closes over its own key. Choosing 'title' changes the label from 'Sort by
            // edited' to 'Sort by title', and since `checked` compares with the single `sort`
            // value, the mark moves with it.
            onClick: () => setSort(key),
          })),
          { header: true, label: 'Show' },
          { label: 'Stars', checked: stars, onClick: () => setStars(!stars) },
          { label: 'Dates', checked: false, onClick: () => undefined },
        ]}
      />
      <UiDropdown
        variant="outline"
        icon="phosphor/highlighter"
        tooltip="Highlight"
        press={{ event: pressed('highlight') }}
        items={[{ label: 'Yellow', color: 'yellow', event: pressed('yellow') }]}
      />
      <UiDropdown
        tooltip="More"
        items={[
          { label: 'Pin', icon: 'phosphor/push-pin', event: pressed('pin') },
          { label: 'Copy link', icon: 'phosphor/link', copyText: 'https://example.org/drafts/1' },
          { label: 'Refresh', icon: 'phosphor/arrows-clockwise', loading: true, event: pressed('refresh') },
          { label: 'Next', icon: 'phosphor/skip-forward', keepOpen: true, event: pressed('next') },
          ...coloredMenuItems(
            [
              { id: 'a', label: 'Props', color: 'orange' },
              { id: 'b', label: 'Wardrobe', color: 'teal' },
            ],
            'a',
            (id) => pressed(`category ${id}`),
          ),
        ]}
      />
    </>
  )
})

/**
 * The separator has no value, so it can't be a status. The other values are what the selects store
 * and compare, while the labels are only shown, so a changed value must also be changed in the
 * initial state and in the disabled select.
 */
const statuses = [
  { value: 'outlining', label: 'Outlining', color: 'gray' },
  { value: 'writing', label: 'Writing', color: 'violet' },
  { value: 'feedback', label: 'Feedback', color: 'orange', description: 'Others are reading it' },
  { separator: true },
  { value: 'done', label: 'Done', color: 'green' },
]

/**
 * The first two selects read and write the same status, so a change in one shows in the other. The
 * third gets no value and shows its placeholder; the fourth is disabled at 'done'.
 */
const Choices = view('kit/choices', () => {
  // The type admits undefined, which stands for no status chosen.
  const [status, setStatus] = useState<string | undefined>('writing')
  return (
    <>
      <UiSelect aria-label="Status" options={statuses} value={status} onChange={setStatus} />
      <UiSelect
        aria-label="Status in a bar"
        look="bare"
        size="sm"
        options={statuses}
        value={status}
        onChange={setStatus}
      />
      <UiSelect aria-label="Nothing chosen" placeholder="Choose a status" options={statuses} />
      <UiSelect aria-label="Off" disabled value="done" options={statuses} />
    </>
  )
})

/**
 * The two empty states differ in what they are given: the first has a button as its content, the
 * second an icon and text only.
 */
export const Menus = () => (
  <Section title="Menus">
    <Sample name="Menus">
      <Menu />
    </Sample>
    <Sample name="Selects">
      <Choices />
    </Sample>
    <Sample name="Empty">
      <UiEmptyState
        title="No scripts yet"
        label="Start with an empty page, or bring in what you have."
        content={<UiKitButton label="Create script" />}
      />
      <UiEmptyState icon="phosphor/note" title="No notes" label="Notes that you write stand here." />
    </Sample>
  </Section>
)
