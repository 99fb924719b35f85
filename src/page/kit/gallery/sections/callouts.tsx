/*
 * Shows the smaller widgets: badges, breadcrumbs, progress, alerts, folding parts and a long list.
 * Most samples are given fixed values and stand directly in `Callouts`; `Small` and `Celebration`
 * are views because their widgets need a value that changes. Presses on badges and breadcrumbs
 * leave as `gallery-pressed` events, while the accordion, the collapsible and the tip are given
 * keys or names of their own instead of state from here.
 */
import { useState } from 'react'
import { event, view } from '#page/core'
import {
  Confetti,
  InfoHint,
  SettingsRow,
  UiAccordion,
  UiAlert,
  UiBadge,
  UiBreadcrumb,
  UiCollapsible,
  UiCopyButton,
  UiKitButton,
  UiLoader,
  UiOneTimeTip,
  UiProgressBar,
  UiProgressRing,
  UiSearchField,
  UiSwitch,
  UiWeekdayPicker,
  type Weekday,
  WindowedList,
} from '#page/kit'
import { Sample, Section } from '../frame'

/**
 * Holds the state for the search field and the weekdays. The days feed two samples: the picker
 * changes them, and the switch further down only reads them.
 */
const Small = view('kit/small', () => {
  // Two days at the start make `days.length > 1` true, so the switch is on. Taking one away leaves
  // 1 and turns it off; the switch has no handler of its own, so the picker is what moves it.
  const [days, setDays] = useState<readonly Weekday[]>(['mon', 'wed'])
  // Starts with text in it, so that the filled state is seen first. A change that brings no text
  // is stored as an empty string, which keeps the field controlled.
  const [query, setQuery] = useState('harbour')
  return (
    <>
      <Sample name="Search">
        <UiSearchField value={query} onChange={(text) => setQuery(String(text ?? ''))} className="tw:w-64" />
      </Sample>
      <Sample name="Days">
        <UiWeekdayPicker aria-label="Writing days" value={days} onChange={setDays} />
      </Sample>
      <Sample name="A setting" wide>
        <div className="tw:w-100">
          <SettingsRow label="Spelling" description="While you write" labelId="spelling">
            <UiSwitch aria-labelledby="spelling" checked={days.length > 1} />
          </SettingsRow>
          <SettingsRow
            label={
              <>
                Visibility <InfoHint text="Who can see this copy, and what of it." />
              </>
            }
          >
            <UiKitButton variant="outline" size="sm" label="Change" />
          </SettingsRow>
        </div>
      </Sample>
    </>
  )
})

/**
 * The confetti exists only while `runs` is true. Its `onEnd` has to set that back, as this is what
 * removes it and lets the next press mount a new one; a press while it still runs sets `true`
 * again and changes nothing.
 */
const Celebration = view('kit/celebration', () => {
  const [runs, setRuns] = useState(false)
  return (
    <>
      <UiKitButton variant="outline" label="The last page" onClick={() => setRuns(true)} />
      {runs && <Confetti onEnd={() => setRuns(false)} />}
    </>
  )
})

/**
 * Made once when the module loads, so the list gets the same array on each draw. The index starts
 * at 0 and the numbers at 1: the last line ends in 10000.
 */
const lines = Array.from({ length: 10_000 }, (_, index) => `INT. TIDE OFFICE – DAY ${index + 1}`)

export const Callouts = () => (
  <Section title="Callouts and small things">
    <Sample name="Badges">
      <UiBadge>Draft</UiBadge>
      <UiBadge color="primary">New</UiBadge>
      <UiBadge color="green">Approved</UiBadge>
      <UiBadge color="yellow">Second Unit</UiBadge>
      <UiBadge outlined>12</UiBadge>
      <UiBadge color="red" event={event('gallery-pressed', { what: 'badge' })}>
        Press me
      </UiBadge>
    </Sample>
    <Sample name="Breadcrumbs">
      <UiBreadcrumb
        items={[
          { label: 'Estuary Plays', event: event('gallery-pressed', { what: 'project' }), className: 'tw:written' },
          { label: 'Slack Water', className: 'tw:written' },
        ]}
      />
      <UiBreadcrumb
        size="sm"
        aria-label="Assignments"
        items={[
          {
            label: 'Assignments',
            icon: 'phosphor/list-checks',
            event: event('gallery-pressed', { what: 'assignments' }),
          },
          {
            label: 'Second pass',
            menu: [{ label: 'First pass', event: event('gallery-pressed', { what: 'first pass' }) }],
            suffix: <UiBadge size="sm">3</UiBadge>,
          },
        ]}
      />
    </Sample>
    <Sample name="Progress">
      {[0.42, 1, 1.3, 2.5].map((fraction) => (
        <UiProgressRing key={fraction} fraction={fraction} />
      ))}
      <UiProgressRing fraction={0.6} radius={18} small colors={{ progress: 'teal', label: 'teal' }} />
      <div className="tw:flex tw:w-48 tw:flex-col tw:gap-3">
        {[0.42, 1.3, 2].map((fraction) => (
          <UiProgressBar key={fraction} fraction={fraction} aria-label="Words today" />
        ))}
      </div>
    </Sample>
    <Sample name="Copy">
      <UiCopyButton text="https://example.org/drafts/1" label="Copy link" />
      <UiCopyButton query={{ 'paragraph-id': 'p1' }} label="Copy the way here" />
    </Sample>
    <Sample name="Alerts" wide>
      <UiAlert
        title="You are reading an older version"
        label="Changes are off."
        icon="phosphor/clock-counter-clockwise"
      />
      <UiAlert
        variant="warn"
        title="Not saved since 14:02"
        label="We keep trying. Your work is safe on this machine."
        icon="phosphor/warning"
        action={<UiKitButton variant="outline" size="sm" label="Try now" />}
      />
      <UiAlert
        variant="destructive"
        title="The import failed"
        label="The file is not a script."
        icon="phosphor/warning-circle"
      />
      <UiAlert
        label="Invitations reach you once your address is confirmed."
        icon="phosphor/info"
        action={<UiKitButton variant="outline" size="sm" label="Send again" />}
      />
      <UiOneTimeTip title="Alts" text="Keep several versions of a line and choose later." tipKey="gallery-tip" />
    </Sample>
    <Sample name="A long task">
      <UiLoader />
    </Sample>
    <Sample name="Celebrate">
      <Celebration />
    </Sample>
    <Sample name="Sections" wide>
      <div className="tw:w-100">
        <UiAccordion
          valueKey="gallery"
          items={[
            { label: 'Page size', summary: 'Letter', action: { label: 'Usual size' }, content: 'US Letter or A4.' },
            { label: 'Watermark', summary: 'None', beta: true, content: 'Each reader’s own name.' },
          ]}
        />
        <UiCollapsible open="gallery-more" header="More">
          What is behind it.
        </UiCollapsible>
      </div>
    </Sample>
    <Small />
    <Sample name="10,000 lines" wide>
      <div className="tw:h-40 tw:w-80">
        <WindowedList
          items={lines}
          listId="gallery"
          paddingTop="8px"
          renderItem={(_index, line) => <div className="tw:written tw:h-6.5 tw:truncate tw:text-xs">{line}</div>}
        />
      </div>
    </Sample>
  </Section>
)
