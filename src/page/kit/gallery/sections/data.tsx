/*
 * Shows the widgets that carry data: dates, a report, rich text, files, pictures and long menus.
 * `Days` holds the values that its fields change, while the rest of `Data` works on constants and
 * literals written here. What is chosen, dropped or pressed there mostly leaves as
 * `gallery-pressed` with a telling `what`; the preview button instead opens a modal and hands it
 * the picture.
 */
import { useState } from 'react'
import { event, view } from '#page/core'
import {
  type DayRange,
  FileDropArea,
  PageLengthCell,
  ReportTable,
  RichTextView,
  UiDateField,
  UiDayPicker,
  UiDropdown,
  UiDurationField,
  UiImageUpload,
  UiKitButton,
  UiScriptImage,
  UiSheetHost,
} from '#page/kit'
import { Sample, Section } from '../frame'

const Days = view('kit/days', () => {
  const [day, setDay] = useState<string | undefined>('2026-03-04')
  // Days are strings with year, month and day padded by zeros, so comparing them as text orders
  // them by date. The picker relies on this: `2026-03-04` is less than `2026-03-05` and is
  // disabled, while this range lies wholly after it.
  const [range, setRange] = useState<DayRange | undefined>({ from: '2026-03-10', to: '2026-03-13' })
  const [minutes, setMinutes] = useState<number | undefined>(90)
  // The sheet is controlled from here: it closes only because both its `onClose` and the button
  // inside set this to false.
  const [open, setOpen] = useState(false)
  return (
    <>
      <Sample name="Day">
        <UiDateField label="Due date" value={day} onChange={setDay} className="tw:w-48" />
      </Sample>
      <Sample name="Duration">
        <UiDurationField label="Sprint" value={minutes} onChange={setMinutes} />
      </Sample>
      <Sample name="Sheet">
        <UiKitButton variant="outline" label="Open the sheet" onClick={() => setOpen(true)} />
        <UiSheetHost open={open} onClose={() => setOpen(false)} centered aria-label="Release notes">
          <div className="tw:flex tw:flex-col tw:gap-4 tw:p-6">
            A sheet that comes from above.
            <UiKitButton variant="outline" label="Close" onClick={() => setOpen(false)} />
          </div>
        </UiSheetHost>
      </Sample>
      <Sample name="Days from a month">
        <UiDayPicker mode="range" selected={range} onSelect={setRange} disabled={(other) => other < '2026-03-05'} />
      </Sample>
    </>
  )
})

/**
 * A picture within its own address, so the preview needs no request. The encoding matters: a bare
 * `#` from the fill colours would start a fragment and cut the drawing off.
 */
const harbour = `data:image/svg+xml,${encodeURIComponent(
  '<svg xmlns="http://www.w3.org/2000/svg" width="3000" height="2000"><path fill="#a5d8ff" d="M0 0h3000v2000H0z"/><path fill="#495057" d="M0 1300h3000v700H0z"/></svg>',
)}`

/**
 * One scene has two people and the other has one, so the report shows rows with different numbers
 * of children.
 */
const scenes = [
  { heading: 'INT. TIDE OFFICE – CONTINUOUS', length: 60, cast: [{ name: 'Ines' }, { name: 'Tomas' }] },
  { heading: 'EXT. SEABED ROAD – MORNING', length: 44, cast: [{ name: 'The Keeper' }] },
]

/**
 * The ends of the text ranges are exclusive: 0 to 10 is `She stops.`, 11 to 19 `Holds up` and 24
 * to 27 `wet`, so new text needs new numbers. The long menu makes a pair for each of 40 indexes
 * and flattens them; the header is `false` except at 0 and 20, which leaves 42 real entries. Every
 * third one is `Untitled` and told apart by its description. Dropped files go through
 * `window.system`, since this plain component is handed no view context.
 */
export const Data = () => (
  <Section title="Data">
    <Days />
    <Sample name="Report" wide>
      <ReportTable
        data={scenes}
        joinChildRows
        columns={[
          {
            label: 'Scene',
            // Two lengths meet in this table: here it is the number of rows, while the `length` of
            // a scene is what the column for pages shows.
            count: (data) => data.length,
            render: ({ heading }) => <span className="tw:written">{heading}</span>,
          },
          { label: 'Pages', level: 0, render: ({ length }) => <PageLengthCell length={length} /> },
          { label: 'Cast', keys: ['cast'], render: (person) => String((person as unknown as { name: string }).name) },
        ]}
      />
    </Sample>
    <Sample name="Rich text">
      <RichTextView
        className="tw:written"
        text={{
          text: 'She stops. Holds up one wet finger.',
          ranges: [
            { start: 0, end: 10, attrs: { b: true } },
            { start: 11, end: 19, attrs: { highlight: 'yellow' } },
            { start: 24, end: 27, attrs: { i: true, u: true } },
          ],
        }}
      />
    </Sample>
    <Sample name="Upload a picture">
      <UiImageUpload
        className="tw:rounded-md tw:bg-light-ui-off tw:p-6"
        fileEvent={event('gallery-pressed', { what: 'picture' })}
      >
        {({ dragging }) => (dragging ? 'Drop to upload' : 'Drop a picture here, or press to choose one')}
      </UiImageUpload>
    </Sample>
    <Sample name="Any files">
      <FileDropArea
        accept=".fountain,.txt"
        onFiles={(files) => window.system.dispatch(event('gallery-pressed', { what: files[0]!.name }))}
        className="tw:rounded-md tw:bg-light-ui-off tw:p-6"
      >
        Drop a script here
      </FileDropArea>
    </Sample>
    <Sample name="A stored picture, here one that is gone">
      <UiScriptImage
        scriptId="1"
        imageKey="harbour.png"
        alt="The harbour"
        main
        mainEvent={event('gallery-pressed', { what: 'main' })}
        removeEvent={event('gallery-pressed', { what: 'remove' })}
        className="tw:h-24 tw:w-40 tw:rounded-md tw:bg-light-ui-off"
      />
      <UiKitButton
        variant="outline"
        label="Look at it"
        event={event('open-modal', { modalKey: 'image-preview', info: { src: harbour, alt: 'The harbour at dawn' } })}
      />
    </Sample>
    <Sample name="Upwards">
      <UiDropdown
        label="Scenes"
        variant="outline"
        side="top"
        filter
        items={[
          ...['Harbour wall', 'Chapel', 'Ferry'].map((label) => ({
            label,
            event: event('gallery-pressed', { what: label }),
          })),
          {
            label: 'On the island',
            items: ['Quay', 'Toll house'].map((label) => ({ label, event: event('gallery-pressed', { what: label }) })),
          },
        ]}
      />
    </Sample>
    <Sample name="A long menu">
      <UiDropdown
        label="Tags"
        variant="outline"
        filter="Search tags..."
        items={Array.from({ length: 40 }, (_, index) => [
          index % 20 === 0 && { header: true, label: index ? 'Second unit' : 'First unit' },
          {
            label: index % 3 ? `Prop ${index}` : 'Untitled',
            description: index % 3 ? undefined : `Number ${index}`,
            disabled: index === 1,
            checked: index === 2 ? true : index === 4 ? false : undefined,
            event: event('gallery-pressed', { what: `tag ${index}` }),
          },
        ]).flat()}
      />
    </Sample>
  </Section>
)
