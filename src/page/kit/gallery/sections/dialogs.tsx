/*
 * Shows buttons that open prompts, modals, messages and toasts. Most of them keep no state: a
 * button carries a ready-made event, and the event's name and payload decide what appears. The
 * form is the exception, as it holds its own open flag and renders its dialog itself. Where a
 * sample plays at work in progress, the button gets an event that starts it and a click handler
 * with a timer that ends it.
 */
import { useState } from 'react'
import { type AppEvent, event, type PromptSpec, view } from '#page/core'
import { ModalHost, UiCheckbox, UiDialogContent, UiDropdown, UiKitButton, UiSelect, UiTextField } from '#page/kit'
import { Sample, Section } from '../frame'

/**
 * Builds the event without sending it, so the same spec can hang on a button, on a menu item or on
 * a button inside an open dialog.
 */
const ask = (spec: PromptSpec): AppEvent => event('open-prompt', spec)

/**
 * The `what` string is all that tells one answer from another, so each prompt passes its own word
 * through okEvent.
 */
const pressed = (what: string): AppEvent => event('gallery-pressed', { what })

/**
 * The key is the button's label and also how other samples reach a spec: the form looks up
 * 'Question' and the menu looks up 'Name'. Both lookups end in `!`, so renaming either key still
 * compiles but hands `ask` undefined at run time. Buttons appear in the order written here. Colour
 * has two inputs and gives each its own valueKey, ['gallery', 'tag'] and ['gallery', 'color'], to
 * keep the name and the colour apart.
 */
const prompts: Record<string, PromptSpec> = {
  Question: { message: 'Delete “Quieter ending”?', info: 'Its comments are deleted too.', okEvent: pressed('delete') },
  Grave: {
    message: 'Delete this script for good?',
    info: ['Nobody can bring it back.', { label: 'What about a backup?', href: 'https://example.org' }],
    severity: 'error',
    okLabel: 'Delete',
    okEvent: pressed('delete'),
  },
  Name: {
    message: 'Rename draft',
    inputs: [{ label: 'Name', valueKey: 'gallery', default: 'Main Draft' }],
    okLabel: 'Rename',
    okEvent: pressed('rename'),
  },
  Condition: {
    message: 'Leave the team?',
    requiredToggle: { label: 'I have saved what I need', toggleKey: 'gallery-sure' },
    okLabel: 'Leave',
    okEvent: pressed('leave'),
  },
  Colour: {
    message: 'New tag',
    inputs: [
      { label: 'Name', valueKey: ['gallery', 'tag'], placeholder: 'Second Unit' },
      { label: 'Colour', type: 'color', valueKey: ['gallery', 'color'], default: 'teal' },
    ],
    buttons: [{ label: 'Create another', event: pressed('another') }],
    okLabel: 'Create',
    okEvent: pressed('create'),
  },
  Choice: {
    message: 'What should be counted?',
    valueKey: 'gallery',
    select: {
      placeholder: 'Choose…',
      required: true,
      options: [
        ['Words', 'words'],
        ['Pages', 'pages'],
      ],
      descriptions: { pages: 'In eighths' },
    },
    okEvent: pressed('count'),
  },
}

/**
 * Local state opens this dialog, whereas the prompts are opened by an event. Ask first sends such
 * an event from inside the dialog and leaves `open` true, so a prompt and this form can be up
 * together. The info button needs `dispatch` because it sends its toast from onClick instead of
 * passing an event.
 */
const Form = view('kit/form', (_props, { dispatch }) => {
  const [open, setOpen] = useState(false)
  // Kept here and not inside the dialog, so the tick survives closing and reopening.
  const [marks, setMarks] = useState(true)
  // Shared by the host and both footer buttons. Select collaborators also sends an event, but that
  // carries only 'share': neither the typed name nor the tick goes with it.
  const close = () => setOpen(false)
  return (
    <>
      <UiKitButton variant="outline" label="Form" onClick={() => setOpen(true)} />
      <ModalHost open={open} onClose={close} aria-label="Share Copy With Collaborators">
        <UiDialogContent
          title="Share Copy With Collaborators"
          buttons={[
            { label: 'Cancel', onClick: close },
            { label: 'Select collaborators', onClick: close, event: pressed('share') },
          ]}
        >
          <div className="tw:flex tw:flex-col tw:gap-4">
            <UiTextField label="Name of branch copy…" initialValue="Scene 4 without the Keeper" autoFocus />
            <UiCheckbox checked={marks} onChange={setMarks} label="Start marking changes" />
            <div className="tw:flex tw:gap-2">
              <UiSelect
                aria-label="Notes"
                defaultValue="all"
                options={[
                  { value: 'all', label: 'All notes' },
                  { value: 'none', label: 'None' },
                ]}
              />
              <UiDropdown label="More" items={[{ label: 'Copy link', event: pressed('copy') }]} />
              <UiKitButton variant="quiet" label="Ask first" event={ask(prompts['Question']!)} />
              <UiKitButton
                variant="quiet"
                icon="phosphor/info"
                tooltip="Everybody who has the link can read it"
                onClick={() => dispatch(event('add-toast', { kind: 'info', text: 'Seen above the dialog' }))}
              />
            </div>
          </div>
        </UiDialogContent>
      </ModalHost>
    </>
  )
})

/**
 * This is a plain component without a `dispatch` of its own, so its timers send through
 * window.system. Import opens the 'spinner' modal and sends close-modal 1500 ms after the click;
 * that event names no modal. Working shows a progress toast and dismisses it after 3000 ms. Its
 * progressId and the id in dismiss-toast are both 'upload' and have to stay equal for the
 * dismissal to find its toast.
 */
export const Dialogs = () => (
  <Section title="Dialogs">
    <Sample name="Questions">
      {Object.entries(prompts).map(([name, spec]) => (
        <UiKitButton key={name} variant="outline" label={name} event={ask(spec)} />
      ))}
    </Sample>
    <Sample name="From a menu">
      <UiDropdown
        label="Draft"
        items={[{ label: 'More', items: [{ label: 'Rename…', event: ask(prompts['Name']!) }] }]}
      />
    </Sample>
    <Sample name="A form with menus">
      <Form />
    </Sample>
    <Sample name="Something to look at, and a word from the server">
      <UiKitButton variant="outline" label="Details" event={event('open-modal', { modalKey: 'gallery-details' })} />
      <UiKitButton
        variant="outline"
        label="Message"
        event={event('show-server-message', {
          id: 'm',
          title: 'We are moving house tonight',
          message: 'Save what you need before ten.',
          buttons: [{ label: 'Later' }, { label: 'Save now', primary: true, event: pressed('save') }],
        })}
      />
    </Sample>
    <Sample name="Work">
      <UiKitButton
        variant="outline"
        label="Import"
        event={event('open-modal', { modalKey: 'spinner', info: { title: 'Importing “Slack Water”' } })}
        onClick={() => setTimeout(() => window.system.dispatch(event('close-modal')), 1500)}
      />
    </Sample>
    <Sample name="Notices">
      <UiKitButton
        variant="outline"
        label="Error"
        event={event('add-toast', { kind: 'error', text: 'Error while exporting.', contactSupport: true })}
      />
      <UiKitButton
        variant="outline"
        label="Warning"
        event={event('add-toast', {
          kind: 'warn',
          text: 'Some parts of your document may be different than your PDF export.',
          duration: 5000,
        })}
      />
      <UiKitButton
        variant="outline"
        label="With a way back"
        event={event('add-toast', {
          kind: 'success',
          heading: 'Draft deleted',
          text: '“Quieter ending” is gone.',
          duration: 8000,
          action: { label: 'Undo', event: pressed('undo') },
        })}
      />
      <UiKitButton
        variant="outline"
        label="Bubble"
        event={event('add-toast', {
          bubble: true,
          text: 'Copied to clipboard',
          icon: 'phosphor/check',
          duration: 2000,
        })}
      />
      <UiKitButton
        variant="outline"
        label="Working"
        event={event('show-progress-toast', { progressId: 'upload', text: 'Uploading image…' })}
        onClick={() => setTimeout(() => window.system.dispatch(event('dismiss-toast', { id: 'upload' })), 3000)}
      />
    </Sample>
  </Section>
)
