/*
 * Draws the modal where voices are given, with characters beside voices. Both columns get the same
 * `cast` object, so a row selected through `onSelect` is at once the one that the other column
 * works on. Whether the modal is open lives in the shared `voice-dialog` state, while the selected
 * row is local to `Content`. Each way out sends `close-voice-dialog`, but the footer button alone
 * adds `goesOn`, which lets the event kept in `next` follow.
 */
import { useState } from 'react'
import { voicesFor } from '#domain/table-read'
import { event, view } from '#page/core'
import { DialogFooter, DialogTitle, ModalHost, UiKitButton } from '#page/kit'
import { narratorId, rowIdOf } from './character-row'
import { Characters } from './characters'
import type { CastProps } from './column'
import { providerName } from './provider'
import { useScriptLanguage } from './use-script-language'
import { Voices } from './voices'

/**
 * Ties the modal's `aria-labelledby` to the title inside `Content`; both must use the same id.
 */
const titleId = 'voice-assignment-title'

const Content = view('table-read/voices-dialog-content', (_props, context) => {
  const { subscribe, translate } = context
  const roles = subscribe('voice-roles')
  const voices = subscribe('provider-voices')
  const { narrator: narratorVoice } = subscribe('voice-casting') ?? {}
  const language = useScriptLanguage(context)
  const [chosen, onSelect] = useState<string>()
  // A choice counts while some role still has that row, or while it is the narrator's; otherwise
  // the first role is selected, which is the one with the highest count. As `chosen` itself isn't
  // reset, a character who disappears and returns is selected again.
  const selected = roles.some((role) => rowIdOf(role) === chosen) || chosen === narratorId ? chosen! : rowIdOf(roles[0])
  // `narrator` stays undefined while the voices are unknown, and also when the stored id is not
  // among this provider's voices. `usual` doesn't depend on that choice, but on the script's
  // language.
  const cast: CastProps = {
    roles,
    voices,
    narrator: voices?.find(({ voiceId }) => voiceId === narratorVoice),
    usual: voices && voicesFor(language, voices)[0],
    selected,
    onSelect,
  }
  // No role has the narrator's row id, so a failed search means that the narrator is selected.
  const selectedName =
    roles.find((role) => rowIdOf(role) === selected)?.name ?? translate('table-read.narrator', 'Narrator')
  const provider = `${translate('table-read.provider', 'Provider')}: ${providerName(subscribe, translate)}`
  // `next` is an event whose first entry is its name, and it decides what the last button says:
  // nothing to go on to gives "Done", `submit-export` gives the export label, and any other event
  // gives the start of the reading.
  const { next } = subscribe('voice-dialog') ?? {}
  const finish = !next
    ? translate('voices.done', 'Done')
    : next[0] === 'submit-export'
      ? translate('recording.start', 'Export table read')
      : translate('voices.start', 'Start table read')
  return (
    <div
      data-slot="dialog-content"
      className="tw:flex tw:h-[min(784px,calc(var(--visible-height,100dvh)-32px))] tw:w-full tw:max-w-240 tw:flex-col tw:overflow-hidden tw:rounded-xl tw:bg-popover tw:shadow-dialog"
    >
      <header className="tw:flex tw:h-14 tw:shrink-0 tw:items-center tw:gap-2 tw:pr-3 tw:pl-6">
        <DialogTitle id={titleId} className="tw:flex-1">
          {translate('voices.title', 'Assign table read voices')}
        </DialogTitle>
        {subscribe('voice-providers').length > 1 ? (
          <UiKitButton
            variant="quiet"
            size="sm"
            aria-haspopup="dialog"
            label={provider}
            tooltip={translate('voices.switch-provider', 'Switch provider')}
            event={event('open-modal', { modalKey: 'voice-provider' })}
          />
        ) : (
          <span className="tw:text-muted-foreground">{provider}</span>
        )}
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/x"
          tooltip={translate('dialog.close', 'Close')}
          event={event('close-voice-dialog', {})}
        />
      </header>
      <div className="tw:grid tw:min-h-0 tw:flex-1 tw:gap-6 tw:px-6 tw:max-md:overflow-y-auto tw:md:grid-cols-2">
        <Characters {...cast} />
        <Voices {...cast} />
      </div>
      <DialogFooter className="tw:flex-nowrap tw:items-center tw:gap-4 tw:max-md:flex-wrap">
        <p role="status" className="tw:flex-1 tw:text-muted-foreground">
          {translate('voices.hint', 'Drag a voice onto a character, or click a voice to assign it to %1.', [
            selectedName,
          ])}{' '}
          {translate('voices.samples', 'Previews play voice samples from the provider.')}
        </p>
        <span role="status" className="tw:shrink-0 tw:tabular-nums">
          {translate('voices.count', '%1 of %2 characters assigned', [
            roles.filter(({ voiceId }) => voiceId).length,
            roles.length,
          ])}
        </span>
        <UiKitButton label={finish} event={event('close-voice-dialog', { goesOn: true })} />
      </DialogFooter>
    </div>
  )
})

/** Everybody who speaks, and all voices that they could have. */
export const VoiceDialog = view('table-read/voices-dialog', (_props, { subscribe }) => {
  // The test is for the object, not for its `next`: `{ next: undefined }` is an open dialog with
  // nothing to follow. `Content` is mounted only while this holds, so each opening begins without
  // a chosen row.
  const isOpen = subscribe('voice-dialog') !== undefined
  return (
    <ModalHost open={isOpen} closeEvent={event('close-voice-dialog', {})} aria-labelledby={titleId}>
      {isOpen && <Content />}
    </ModalHost>
  )
})
