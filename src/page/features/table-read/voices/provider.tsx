/*
 * Names the provider of the voices and lets the writer switch to another. The line shows the name
 * and opens the modal when there is a choice; the modal keeps the pressed provider to itself until
 * `switch-provider` stores it for the script. Names go through `providerName` wherever the
 * provider in use is shown, so that built-in voices aren't credited to a provider.
 */
import { useState } from 'react'
import { isBuiltInVoice, type VoiceProvider } from '#domain/table-read'
import { event, type Subscribe, type Translate, view } from '#page/core'
import { cn, modalTitleId, UiBadge, UiDialogContent, UiKitButton, UiPressable } from '#page/kit'

/**
 * The `Record` type makes the compiler ask for a name whenever `VoiceProvider` grows.
 */
const names: Readonly<Record<VoiceProvider, string>> = { 'eleven-labs': 'ElevenLabs', murf: 'Murf' }

/** Who speaks: a provider, or the voices that need none. */
export function providerName(subscribe: Subscribe, translate: Translate): string {
  // The first voice speaks for the whole list. While no voices are known, the name of the chosen
  // provider is shown.
  const [first] = subscribe('provider-voices') ?? []
  return first && isBuiltInVoice(first.voiceId)
    ? translate('table-read.built-in', 'Built-in voices')
    : names[subscribe('voice-provider')]
}

export const ProviderLine = view('table-read/voices-provider-line', (_props, { subscribe, translate }) => (
  <div className="tw:flex tw:items-center tw:justify-between">
    <span>
      <span className="tw:text-faint-foreground">{translate('table-read.provider', 'Provider')}</span>{' '}
      {providerName(subscribe, translate)}
    </span>
    {subscribe('voice-providers').length > 1 && (
      <UiKitButton
        variant="outline"
        size="sm"
        label={translate('voices.switch', 'Switch')}
        event={event('open-modal', { modalKey: 'voice-provider' })}
      />
    )}
  </div>
))

/** Whose voices the writer wants to hear. */
export const ProviderDialog = view('table-read/voices-provider-dialog', (_props, { subscribe, translate }) => {
  // `providerName` looks at the voices in use, so it fits this provider alone. The others are
  // offered only if they have voices that aren't built in, and go by their own names.
  const current = subscribe('voice-provider')
  // Begins with the provider in use, and pressing a row changes nothing beyond this dialog.
  // "Cancel" therefore has nothing to undo.
  const [chosen, setChosen] = useState(current)
  const label = translate('voices.switch-provider', 'Switch provider')
  return (
    <UiDialogContent
      title={label}
      titleId={modalTitleId}
      width="question"
      buttons={[
        { key: 'cancel', label: translate('dialog.cancel', 'Cancel'), event: event('close-modal') },
        { key: 'switch', label, event: event('switch-provider', { provider: chosen }) },
      ]}
      bodyClassName="tw:grid tw:gap-2"
    >
      {subscribe('voice-providers').map((provider) => (
        <UiPressable
          key={provider}
          aria-pressed={provider === chosen}
          className={cn(
            'tw:flex tw:items-center tw:justify-between tw:rounded-lg tw:px-4 tw:py-3 tw:inset-ring tw:inset-ring-input',
            provider === chosen && 'tw:inset-ring-2 tw:inset-ring-mark',
          )}
          onClick={() => setChosen(provider)}
        >
          {provider === current ? providerName(subscribe, translate) : names[provider]}
          {provider === current && <UiBadge>{translate('voices.current', 'Current')}</UiBadge>}
        </UiPressable>
      ))}
      <p className="tw:text-xs tw:text-muted-foreground">
        {translate(
          'voices.switch-text',
          'Each provider has its own voices. You may need to assign character voices after switching.',
        )}
      </p>
    </UiDialogContent>
  )
})
