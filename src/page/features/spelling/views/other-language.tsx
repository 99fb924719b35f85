import { view } from '#page/core'
import { modalTitleId, UiAlertDialog, UiKitButton, UiSelect } from '#page/kit'

const languageName = (code: string): string => {
  const names = new Intl.DisplayNames(undefined, { type: 'language', fallback: 'code' })
  try {
    return names.of(code.replaceAll('_', '-')) ?? code
  } catch {
    return code
  }
}

/** A script full of mistakes is more likely written in another language. */
export const OtherLanguage = view('editor.components.spelling/too-many-errors', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const { languages = [] } = subscribe('spelling-state') ?? {}
  const language = subscribe('ui-value', 'spellcheck-retry-language') as string | undefined
  return (
    <UiAlertDialog
      titleId={modalTitleId}
      title={translate('spelling.too-many', 'Spellcheck found too many errors.')}
      footer={
        <>
          <UiKitButton
            variant="outline"
            label={translate('spelling.disable', 'Disable Spellcheck')}
            event={['toggle-spellcheck', { on: false }]}
          />
          <UiKitButton
            label={translate('spelling.retry', 'Retry with %1', [language ? languageName(language) : ''])}
            disabled={!language}
            onClick={() => language && dispatch(['retry-spellcheck', { language }])}
          />
        </>
      }
    >
      <UiSelect
        className="tw:w-full"
        aria-labelledby={modalTitleId}
        value={language}
        options={languages.map((value) => ({ value, label: languageName(value) }))}
        onChange={(value) => dispatch(['set-ui-value', { key: 'spellcheck-retry-language', value }])}
      />
    </UiAlertDialog>
  )
})
