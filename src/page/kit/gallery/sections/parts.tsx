/*
 * Lays out the smaller building blocks: joined buttons, key caps, a pressable card, form parts and
 * message lists. Most samples are fixed markup whose buttons report a press through an event. Two
 * need to answer a click by changing what they show, so they are views with state of their own:
 * the group of checkboxes and the choice that can be cleared.
 */
import { useState } from 'react'
import { type AppEvent, event, view } from '#page/core'
import {
  ButtonGroup,
  FieldDescription,
  FieldError,
  FieldGroup,
  FieldLegend,
  FieldSet,
  Input,
  Kbd,
  KbdGroup,
  MessageList,
  UiCheckboxGroup,
  UiDropdown,
  UiKitButton,
  UiPressable,
  UiSelect,
  UiSelectTrigger,
  UiTextField,
} from '#page/kit'
import { Sample, Section } from '../frame'

/**
 * Gives every button its own word, so that two icon buttons side by side, such as 'back' and 'on',
 * can be told apart.
 */
const pressed = (what: string): AppEvent => event('gallery-pressed', { what })

/**
 * The group holds no choice itself: it reports a key and whether it is now on, and the set kept
 * here decides what is ticked.
 */
const Readers = view('kit/readers', () => {
  // The union lists the same keys as the options, so a new option needs its key added here too.
  // 'page' is disabled and absent from the set, so it stays unticked.
  const [checked, setChecked] = useState<ReadonlySet<'title' | 'notes' | 'page'>>(new Set(['title']))
  // Every change builds a new Set, because React would skip the render if the old one were altered
  // and passed back. From {title}, switching 'notes' on gives {title, notes}, and switching
  // 'title' off then leaves {notes}.
  return (
    <UiCheckboxGroup
      legend="Printed pages"
      description="What stands beside the script."
      checked={checked}
      onChange={(key, on) =>
        setChecked(new Set(on ? [...checked, key] : [...checked].filter((other) => other !== key)))
      }
      options={[
        { key: 'title', label: 'Title page' },
        { key: 'notes', label: 'Notes', description: 'Only those that everybody can see.' },
        { key: 'page', label: 'Page numbers', disabled: true },
      ]}
    />
  )
})

/**
 * Stands in for a real picker: pressing the trigger sets a fixed name instead of opening a list.
 */
const Choice = view('kit/choice', () => {
  const [chosen, setChosen] = useState<string | undefined>('Ines Varga')
  // The clear button exists only while something is chosen. When `chosen` is undefined the spread
  // adds no prop at all, and the text falls back to 'Anybody'. So clearing removes the button, and
  // the next press on the trigger brings it back.
  return (
    <UiSelectTrigger
      onClick={() => setChosen('Tomas')}
      {...(chosen && { clear: { label: 'No character', onClick: () => setChosen(undefined) } })}
    >
      {chosen ?? 'Anybody'}
    </UiSelectTrigger>
  )
})

/**
 * The page count and its select use defaultValue, so they keep their own values and need no state
 * here. FieldError is given two errors at once, to show how more than one looks.
 */
export const Parts = () => (
  <Section title="Parts">
    <Sample name="Joined buttons">
      <ButtonGroup aria-label="Draft">
        <UiKitButton variant="outline" label="Main Draft" event={pressed('draft')} />
        <UiDropdown
          variant="outline"
          size="default"
          icon="phosphor/caret-down"
          tooltip="Other drafts"
          items={[{ label: 'Quieter ending', event: pressed('quieter') }]}
        />
      </ButtonGroup>
      <ButtonGroup aria-label="Steps">
        <UiKitButton icon="phosphor/arrow-left" tooltip="Back" event={pressed('back')} />
        <UiKitButton icon="phosphor/arrow-right" tooltip="On" event={pressed('on')} />
      </ButtonGroup>
    </Sample>
    <Sample name="With a field and a choice">
      <ButtonGroup aria-label="Pages">
        <Input aria-label="How many" defaultValue="110" className="tw:w-16" />
        <UiSelect
          aria-label="Which"
          defaultValue="all"
          options={[
            { value: 'all', label: 'All' },
            { value: 'new', label: 'New' },
          ]}
        />
      </ButtonGroup>
    </Sample>
    <Sample name="Under each other">
      <ButtonGroup orientation="vertical" aria-label="Zoom">
        <UiKitButton variant="outline" icon="phosphor/plus" tooltip="Larger" event={pressed('larger')} />
        <UiKitButton variant="outline" icon="phosphor/minus" tooltip="Smaller" event={pressed('smaller')} />
      </ButtonGroup>
    </Sample>
    <Sample name="A choice that can be taken back">
      <Choice />
    </Sample>
    <Sample name="Keys">
      <KbdGroup>
        <Kbd>⌘</Kbd>
        <Kbd>K</Kbd>
      </KbdGroup>
    </Sample>
    <Sample name="Anything to press">
      <UiPressable className="tw:bg-light-ui-off tw:p-3" event={pressed('anything')}>
        A whole card
      </UiPressable>
    </Sample>
    <Sample name="A form">
      <FieldSet className="tw:w-80">
        <FieldLegend>Title page</FieldLegend>
        <FieldDescription>Stands before the first page.</FieldDescription>
        <FieldGroup>
          <UiTextField label="Title" initialValue="Slack Water" />
          <UiTextField label="Episode" size="sm" />
          <FieldError errors={[{ message: 'It needs a title.' }, { message: 'Or a number.' }]} />
        </FieldGroup>
      </FieldSet>
    </Sample>
    <Sample name="Several of them">
      <Readers />
    </Sample>
    <Sample name="Messages">
      <MessageList messages={['Eight characters at least', 'No spaces']} />
    </Sample>
  </Section>
)
