/*
 * Shows the dialog for a script in which too much looks misspelled, with two ways on: turn
 * spelling off or check again in another language. The choice lives in the page's ui values rather
 * than in the component, and the retry button stays disabled until there is one.
 */
import { type SpellingLanguage, spellingLanguages } from '#domain/spelling'
import { event, view } from '#page/core'
import { modalTitleId, UiAlertDialog, UiKitButton, UiSelect } from '#page/kit'
import { languageName } from '../language-name'

/** A script full of mistakes is more likely written in another language. */
export const OtherLanguage = view('spelling/other-language', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const language = subscribe('ui-value', 'spellcheck-retry-language') as SpellingLanguage | undefined
  return (
    <UiAlertDialog
      titleId={modalTitleId}
      title={translate('spelling.too-many', 'Spellcheck found too many errors.')}
      footer={
        <>
          <UiKitButton
            variant="outline"
            label={translate('spelling.disable', 'Disable Spellcheck')}
            onClick={() => {
              // The dialog has to be closed here, as the toggle doesn't do it; retry-spellcheck
              // closes it by itself. The false is given outright, since without it the toggle
              // would flip the stored setting.
              dispatch(event('close-modal'))
              dispatch(event('toggle-spellcheck', { on: false }))
            }}
          />
          <UiKitButton
            label={translate('spelling.retry', 'Retry with %1', [language ? languageName(language) : ''])}
            disabled={!language}
            onClick={() => language && dispatch(event('retry-spellcheck', { language }))}
          />
        </>
      }
    >
      <UiSelect
        className="tw:w-full"
        aria-labelledby={modalTitleId}
        placeholder={translate('spelling.choose', 'Choose a language')}
        value={language}
        options={spellingLanguages.map((value) => ({ value, label: languageName(value) }))}
        onChange={(value) => dispatch(event('set-ui-value', { key: 'spellcheck-retry-language', value }))}
      />
    </UiAlertDialog>
  )
})
