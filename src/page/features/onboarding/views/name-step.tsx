import { type FormEvent, useState } from 'react'
import { type Forms, view } from '#page/core'
import { UiKitButton, UiTextField } from '#page/kit'
import { Step } from './step'

export const NameStep = view('editor.components.welcome/name', (_props, { subscribe, dispatch, translate }) => {
  const account = subscribe('current-account')
  const form = (subscribe('form-state', 'welcome') ?? {}) as Partial<Forms['welcome']>
  const name = form.name ?? account?.name ?? ''
  // Typed a moment ago, unless the page was loaded again since.
  const [asksPassword] = useState(!form.password)
  const submit = (event: FormEvent) => {
    event.preventDefault()
    dispatch(['save-welcome-name'])
  }
  return (
    <Step title={translate('welcome.name-title', "Let's get you set up")}>
      <form className="tw:flex tw:flex-col tw:gap-5" onSubmit={submit}>
        <UiTextField
          id="welcome-name"
          name="name"
          size="lg"
          label={translate('welcome.name', 'Your name')}
          description={translate('welcome.name-hint', 'It stands on your title pages, and collaborators see it.')}
          autoComplete="name"
          required
          autoFocus
          value={name}
          error={asksPassword ? undefined : form.error}
          onFocus={({ target }) => target.select()}
          onChange={(value) => dispatch(['set-form-field', { form: 'welcome', field: 'name', value }])}
        />
        {asksPassword && name !== account?.name && (
          <UiTextField
            id="welcome-password"
            type="password"
            size="lg"
            label={translate('welcome.password', 'Your password')}
            autoComplete="current-password"
            required
            value={form.password ?? ''}
            error={form.error}
            onChange={(value) =>
              dispatch(['set-form-field', { form: 'welcome', field: 'password', value, sensitive: true }])
            }
          />
        )}
        <UiKitButton size="lg" submit fullWidth loading={form.busy} label={translate('welcome.continue', 'Continue')} />
      </form>
    </Step>
  )
})
