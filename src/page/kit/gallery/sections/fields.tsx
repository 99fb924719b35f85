/*
 * Lays out text fields, a text area, a rich text box and checkboxes in their various states: with
 * a hint, with an error, with an icon, disabled. The text samples are given a valueKey, an
 * initialValue or neither, and no handler here reads what is typed. Only the checkboxes have state
 * in this code, kept in a small view of their own.
 */
import { useState } from 'react'
import { view } from '#page/core'
import { RichTextBox, UiCheckbox, UiTextarea, UiTextField } from '#page/kit'
import { Sample, Section } from '../frame'

/**
 * One flag drives four of the five boxes. Unticking the first also unticks the disabled one and
 * the one with a description, and ticks the second, which shows the opposite. The mixed box is
 * fixed at `checked={false}` and follows nothing.
 */
const Ticks = view('kit/ticks', () => {
  const [on, setOn] = useState(true)
  return (
    <div className="tw:flex tw:flex-col tw:gap-3">
      <UiCheckbox checked={on} onChange={setOn} label="Start marking changes" />
      <UiCheckbox checked={!on} onChange={() => setOn(!on)} label="Include Main Draft comments" />
      <UiCheckbox checked={false} mixed label="Some of them" />
      <UiCheckbox checked={on} disabled label="Not now" />
      <UiCheckbox
        checked={on}
        onChange={setOn}
        label="Send a copy"
        description="Everybody on the list gets the pages as a PDF."
      />
    </div>
  )
})

/**
 * The rich text sample puts React children inside a contentEditable element. React warns about
 * that combination, because edits change nodes that it manages, so the warning is suppressed
 * there.
 */
export const Fields = () => (
  <Section title="Fields">
    <Sample name="Text">
      <UiTextField label="Name of branch copy…" valueKey="gallery" placeholder="Untitled" className="tw:w-80" />
    </Sample>
    <Sample name="With a hint">
      <UiTextField
        label="E-mail"
        type="email"
        initialValue="ida@example.org"
        description="Only collaborators see it."
        className="tw:w-80"
      />
    </Sample>
    <Sample name="Wrong">
      <UiTextField
        label="E-mail"
        type="email"
        initialValue="ida@"
        error="There is something missing after the @."
        className="tw:w-80"
      />
    </Sample>
    <Sample name="With icon and button">
      <UiTextField
        icon="phosphor/magnifying-glass"
        placeholder="Search scripts…"
        aria-label="Search"
        className="tw:w-80"
        button={{ icon: 'phosphor/x', tooltip: 'Clear' }}
      />
    </Sample>
    <Sample name="Secret">
      <UiTextField label="Password" type="password" valueKey="gallery-password" className="tw:w-80" />
    </Sample>
    <Sample name="Off">
      <UiTextField label="Project" initialValue="Estuary Plays" disabled className="tw:w-80" />
    </Sample>
    <Sample name="Text box">
      <div className="tw:w-80">
        <UiTextarea label="Message" placeholder="What should readers look for?" />
      </div>
    </Sample>
    <Sample name="Small rich text">
      <RichTextBox className="tw:w-80">
        <div contentEditable suppressContentEditableWarning role="textbox" tabIndex={0} aria-label="Comment">
          Is she <b>really</b> leaving?
        </div>
      </RichTextBox>
    </Sample>
    <Sample name="Boxes to tick">
      <Ticks />
    </Sample>
  </Section>
)
