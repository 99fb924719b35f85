import type { ReactNode } from 'react'
import { view } from '#page/core'
import { canImport, ImportPicker } from '#page/features/exchange'
import { FieldError, FileDropArea, type IconId, UiIcon, UiPressable } from '#page/kit'
import { Step } from './step'

const row = 'tw:flex tw:w-full tw:items-center tw:gap-4 tw:rounded-lg tw:px-3 tw:py-3'

const Words = ({ icon, label, hint }: { icon: IconId; label: string; hint: ReactNode }) => (
  <>
    <UiIcon icon={icon} size={20} className="tw:shrink-0 tw:text-icon" />
    <span className="tw:min-w-0 tw:flex-1">
      <span className="tw:block tw:font-medium">{label}</span>
      <span className="tw:block tw:text-xs tw:text-faint-foreground">{hint}</span>
    </span>
  </>
)

/** The first script: empty, brought along, or written together. */
export const StartStep = view('editor.components.welcome/start', (_props, { subscribe, dispatch, translate }) => {
  const importFile = (file: File | undefined) => {
    if (!file) return
    dispatch(['finish-onboarding', {}])
    dispatch(['create-or-import-script', { file }])
  }
  return (
    <Step title={translate('welcome.start-title', 'How do you want to begin?')}>
      <div className="tw:-mx-3 tw:flex tw:flex-col tw:gap-1">
        <UiPressable
          className={`${row} tw:hover:bg-light-ui-off`}
          event={[
            ['finish-onboarding', {}],
            ['create-or-import-script', {}],
          ]}
        >
          <Words
            icon="phosphor/note-pencil"
            label={translate('welcome.blank', 'With an empty page')}
            hint={translate('welcome.blank-hint', 'The caret is in the first line already.')}
          />
        </UiPressable>
        <FileDropArea
          className={`${row} tw:data-dragging:outline tw:data-dragging:outline-primary`}
          onFiles={(files) => importFile(files.find(({ name }) => canImport(name)))}
        >
          <Words
            icon="phosphor/file-arrow-up"
            label={translate('welcome.import', 'With a script that I have')}
            hint={translate('welcome.import-hint', 'Drop it here: Final Draft, Fountain, Word, PDF or plain text.')}
          />
          <ImportPicker label={translate('welcome.choose', 'Choose a file')} onPick={importFile} />
        </FileDropArea>
        <UiPressable className={`${row} tw:hover:bg-light-ui-off`} event={['show-onboarding-step', { step: 'invite' }]}>
          <Words
            icon="phosphor/users"
            label={translate('welcome.together', 'Together with others')}
            hint={translate('welcome.together-hint', 'They get an invitation to your first script.')}
          />
        </UiPressable>
      </div>
      <FieldError>{subscribe('form-field', 'new-script', 'fileError') as string | undefined}</FieldError>
    </Step>
  )
})
