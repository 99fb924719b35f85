/*
 * Offers three ways to the first script: an empty page, a file, or inviting others. The first two
 * send the same three events in the same order: `finish-onboarding`, `create-or-import-script`,
 * then `firstGuide`. Inviting only shows the `invite` step and finishes nothing yet.
 */
import { event, view } from '#page/core'
import { canImport, ImportPicker } from '#page/features/exchange'
import { FieldError, FileDropArea, UiPressable } from '#page/kit'
import { firstGuide } from '../where'
import { AnswerWords, answerLook, Onwards } from './answer'
import { Step } from './step'

/** The first script: empty, brought along, or written together. */
export const StartStep = view('onboarding/start-step', (_props, { subscribe, dispatch, translate }) => {
  // Takes files from both the drop area and the picker. Of several dropped files the first one
  // that `canImport` accepts by its name is used; if there is none, the first file goes through
  // all the same.
  const importFile = (file: File | undefined) => {
    // An empty drop gives undefined here; returning early keeps the questions open and prevents an
    // empty script from being made, since the event without a file is the one for the empty page.
    if (!file) return
    dispatch(event('finish-onboarding', {}))
    dispatch(event('create-or-import-script', { file }))
    dispatch(firstGuide)
  }
  return (
    <Step title={translate('welcome.start-title', 'How do you want to begin?')}>
      <div className="tw:flex tw:flex-col tw:gap-2">
        <UiPressable
          className={`${answerLook} tw:hover:tint`}
          event={[event('finish-onboarding', {}), event('create-or-import-script', {}), firstGuide]}
        >
          <AnswerWords
            icon="phosphor/note-pencil"
            label={translate('welcome.blank', 'With an empty page')}
            hint={translate('welcome.blank-hint', 'The caret is in the first line already.')}
          />
          <Onwards />
        </UiPressable>
        <FileDropArea
          className={`${answerLook} tw:data-dragging:bg-primary-wash tw:data-dragging:inset-ring-2 tw:data-dragging:inset-ring-mark`}
          onFiles={(files) => importFile(files.find(({ name }) => canImport(name)) ?? files[0])}
        >
          <AnswerWords
            icon="phosphor/file-arrow-up"
            label={translate('welcome.import', 'With a script that I have')}
            hint={translate('welcome.import-hint', 'Drop it here: Final Draft, Fountain, Word, PDF or plain text.')}
          />
          <ImportPicker label={translate('welcome.choose', 'Choose a file')} onPick={importFile} />
        </FileDropArea>
        <UiPressable
          className={`${answerLook} tw:hover:tint`}
          event={event('show-onboarding-step', { step: 'invite' })}
        >
          <AnswerWords
            icon="phosphor/users"
            label={translate('welcome.together', 'Together with others')}
            hint={translate('welcome.together-hint', 'They get an invitation to your first script.')}
          />
          <Onwards />
        </UiPressable>
      </div>
      <FieldError>{subscribe('form-field', 'new-script', 'fileError') as string | undefined}</FieldError>
    </Step>
  )
})
