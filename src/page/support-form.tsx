import { useState } from 'react'
import { event, view } from '#page/core'
import { UiKitButton, UiTextarea, UiTextField } from '#page/kit'

interface SupportFormProps {
  label: string
  placeholder: string
  close: () => void
}

/** For the writer's own words; they stay until they have arrived. */
export const SupportForm = view<SupportFormProps>('page/support-form', ({ label, placeholder, close }, context) => {
  const { subscribe, dispatch, translate } = context
  const [subject, setSubject] = useState('')
  const [text, setText] = useState('')
  const state = subscribe('support-message-state')
  const send = () => {
    if (text.trim()) dispatch(event('send-support-message', { subject: subject.trim(), text: text.trim() }))
  }
  return (
    <form
      className="tw:flex tw:flex-col tw:gap-4"
      onSubmit={(event) => {
        event.preventDefault()
        send()
      }}
    >
      <UiTextField
        label={translate('error.subject', 'Subject of your question or request (optional)')}
        value={subject}
        onChange={(typed) => setSubject(String(typed ?? ''))}
      />
      <UiTextarea
        autoFocus
        rows={5}
        label={label}
        placeholder={placeholder}
        error={
          state === 'failed' && translate('error.not-sent', 'This could not be sent. Please try again in a moment.')
        }
        keys={{ 'M-Enter': send }}
        onChange={setText}
      />
      <div className="tw:flex tw:justify-end tw:gap-2">
        <UiKitButton variant="quiet" label={translate('cancel', 'Cancel')} onClick={close} />
        <UiKitButton
          submit
          label={translate('error.send', 'Send')}
          loading={state === 'sending'}
          disabled={!text.trim()}
        />
      </div>
    </form>
  )
})
