/*
 * Shows the kit's buttons, icons and shortcut keys in fixed states, with two small views for what
 * needs a state of its own. Where a sample has something to report, its press becomes a
 * `gallery-pressed` event whose `what` says which one it was; the others are there to be looked
 * at. `Tool` and `Saving` keep their state to themselves, so pressing them changes nothing else in
 * the gallery.
 */
import { useState } from 'react'
import { event, view } from '#page/core'
import { EditionMark, LoadingDots, UiIcon, UiKitButton, UiShortcutKeys } from '#page/kit'
import { Sample, Section } from '../frame'

/**
 * `as const` keeps these as literal types, which the `variant` prop can check. Each one gives a
 * row of five buttons, and its name is caption, key and `what` at once.
 */
const variants = ['primary', 'outline', 'quiet', 'link', 'destructive'] as const

/**
 * Starts pressed, and each click turns it over, so both looks of a toggle can be seen with one
 * button.
 */
const Tool = view('kit/tool', () => {
  const [on, setOn] = useState(true)
  return (
    <UiKitButton
      icon="phosphor/plus-minus"
      variant="quiet"
      size="sm"
      pressed={on}
      tooltip="Mark changes"
      onClick={() => setOn(!on)}
    />
  )
})

/**
 * Plays a save without saving anything: a click shows the loading state, and a timer takes it back
 * after 1500 ms.
 */
const Saving = view('kit/saving', () => {
  const [loading, setLoading] = useState(false)
  return (
    <UiKitButton
      label="Save changes"
      loading={loading}
      onClick={() => {
        setLoading(true)
        setTimeout(() => setLoading(false), 1500)
      }}
    />
  )
})

/**
 * In the rows of variants only the first button carries an event. The sample for the right click
 * has two, `notes` for the press and `menu of notes` for the context, so the two can be told apart
 * by what arrives.
 */
export const Buttons = () => (
  <Section title="Buttons">
    {variants.map((variant) => (
      <Sample key={variant} name={variant}>
        <UiKitButton variant={variant} label="Create script" event={event('gallery-pressed', { what: variant })} />
        <UiKitButton variant={variant} icon="phosphor/plus" label="Create" />
        <UiKitButton variant={variant} icon="phosphor/plus" tooltip="Create a script" />
        <UiKitButton variant={variant} label="Create" disabled />
        <UiKitButton variant={variant} label="Create" loading />
      </Sample>
    ))}
    <Sample name="Sizes">
      <UiKitButton size="xs" variant="outline" label="Extra small" />
      <UiKitButton size="sm" variant="outline" label="In bars" />
      <UiKitButton variant="outline" label="In forms" />
      <UiKitButton size="lg" variant="outline" label="At sign-in" />
      <UiKitButton size="touch" variant="outline" icon="phosphor/house" tooltip="Under a finger" />
    </Sample>
    <Sample name="Tool, press it">
      <Tool />
    </Sample>
    <Sample name="Works, press it">
      <Saving />
    </Sample>
    <Sample name="Off, with a reason">
      <UiKitButton label="Share" disabled tooltip="Only the owner can share this script" />
    </Sample>
    <Sample name="Under way, and still there to be pressed">
      <UiKitButton variant="outline" icon="phosphor/arrows-clockwise" label="Refresh" spinning />
      <UiKitButton variant="outline" trailingIcon="phosphor/arrow-right" label="Go on" />
      <UiKitButton variant="outline" caret label="Filter" />
    </Sample>
    <Sample name="Right click">
      <UiKitButton
        variant="outline"
        label="Notes"
        event={event('gallery-pressed', { what: 'notes' })}
        context={{ event: event('gallery-pressed', { what: 'menu of notes' }) }}
      />
    </Sample>
    <Sample name="With keys">
      <UiKitButton label="Find" shortcut={{ mod: true, key: 'f' }} />
      <UiKitButton variant="outline" label="Find" shortcut={{ mod: true, shift: true, key: 'f' }} />
      <UiShortcutKeys shortcut={{ mod: true, shift: true, key: 'l' }} />
    </Sample>
    <Sample name="Icons">
      <UiIcon icon="phosphor/house" />
      <UiIcon icon="lucide/rocket" />
      <UiIcon icon="elements/scene" />
      <UiIcon icon="elements/dialogue" />
      <UiIcon icon="phosphor/star" filled />
      <UiIcon icon="phosphor/sign-out" mirror tooltip="Turned round" />
      <LoadingDots label="Loading" />
      <EditionMark />
    </Sample>
  </Section>
)
