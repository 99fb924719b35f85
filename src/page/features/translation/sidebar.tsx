/*
 * Shows the panel beside the two columns, where languages are added, chosen, renamed and removed,
 * and where a scene can be handed to the assistant. The views hold no state of their own: they
 * read subscriptions and answer with events, so a choice made here reaches the columns through
 * 'translation-language'. Controls that change something appear only while 'can-edit-topic?'
 * holds, but choosing a language stays open to readers. Progress is rounded down, so 2 of 3 done
 * gives 66.
 */
import type { TranslationLanguage } from '#domain/translation'
import { event, view } from '#page/core'
import { cn, KeptField, LedgerHint, UiKitButton } from '#page/kit'
import { AiProgress } from '../assistant'

/**
 * The button that asks the assistant to translate the current scene into the current language. It
 * is disabled while the assistant is busy with the 'translation' key, the same key that its own
 * request carries.
 */
const AutoTranslate = view('translation/auto-translate', (_props, { subscribe, translate }) => {
  const sceneId = subscribe('translated-scene')
  const languageId = subscribe('translation-language')
  // The id alone is not enough, since the name is needed for the check below. An id that is not in
  // the list gives undefined and so no button.
  const language = subscribe('translation-languages').find(({ id }) => id === languageId)
  // A language without a name hides the button too: a freshly added one must be named before it
  // can be translated into.
  if (!subscribe('ai-available?') || !subscribe('can-edit-topic?') || !sceneId || !language?.name) return null
  const isBusy = subscribe('ai-busy?', 'translation')
  return (
    <UiKitButton
      variant="quiet"
      size="sm"
      icon="phosphor/sparkle"
      tooltip={
        isBusy
          ? translate('breakdown.ai-running', 'AI is running...')
          : translate('translation.auto', 'Auto translate current scene')
      }
      disabled={isBusy}
      loading={isBusy}
      event={event('ask-assistant', {
        key: 'translation',
        wish: ['auto-translate-scene', { sceneId, languageId: language.id }],
      })}
    />
  )
})

/**
 * One row of the list, in one of two forms. The chosen language is a text field for those who may
 * edit, and any other row is a button that chooses it. Renaming therefore takes two steps: choose
 * first, then type.
 */
const Language = view<{ language: TranslationLanguage }>('translation/language', ({ language }, context) => {
  const { subscribe, dispatch, translate } = context
  const { id: languageId, name } = language
  const isChosen = subscribe('translation-language') === languageId
  // Serves twice: as the accessible name of the field, and as the visible text of a button whose
  // language has no name yet.
  const label = translate('translation.name', 'Language')
  const canEdit = subscribe('can-edit-topic?')
  // Dispatched by the row's button only; the field of the chosen language has its own event for
  // renaming.
  const choose = event('choose-translation-language', { languageId })
  return (
    <li className="tw:group tw:flex tw:items-center tw:gap-1 tw:pr-5 tw:pl-9.5">
      {isChosen && canEdit ? (
        <KeptField
          key={languageId}
          className="tw:flex-1"
          aria-label={label}
          placeholder={translate('translation.example', 'French')}
          id="language-name"
          value={name}
          onSave={(value) => dispatch(event('rename-translation-language', { languageId, name: String(value ?? '') }))}
        />
      ) : (
        <button
          type="button"
          aria-pressed={isChosen}
          className={cn(
            'tw:h-8 tw:flex-1 tw:truncate tw:rounded-md tw:px-2.5 tw:text-left tw:hover:bg-light-ui-off',
            isChosen && 'tw:font-semibold',
          )}
          onClick={() => dispatch(choose)}
        >
          {name || label}
        </button>
      )}
      {canEdit && (
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/trash"
          className="tw:opacity-0 tw:group-focus-within:opacity-100 tw:group-hover:opacity-100 tw:touch:opacity-100"
          tooltip={translate('translation.remove', 'Remove language')}
          event={event('remove-translation-language', { languageId })}
        />
      )}
    </li>
  )
})

/** The languages that this script is translated into. */
export const TranslationSidebar = view('translation/sidebar', (_props, { subscribe, translate }) => (
  <div className="tw:flex tw:h-full tw:flex-col">
    <header className="tw:-mt-3 tw:flex tw:h-(--tool-row) tw:shrink-0 tw:items-center tw:px-12">
      <h2 className="tw:flex-1 tw:font-semibold">{translate('translation.mode', 'Translation Mode')}</h2>
      <AutoTranslate />
    </header>
    {subscribe('ai-available?') && (
      <AiProgress
        kind="translation"
        words={(done, total) =>
          translate('translation.progress', 'Translating: %1 %', [Math.floor((100 * done) / total)])
        }
      />
    )}
    <div className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto tw:pt-2 tw:text-sm">
      {subscribe('translation-languages').length === 0 && (
        <LedgerHint>{translate('translation.about', 'The script in another language, line beside line.')}</LedgerHint>
      )}
      <ul className="tw:grid tw:gap-1">
        {subscribe('translation-languages').map((language) => (
          <Language key={language.id} language={language} />
        ))}
      </ul>
      {subscribe('can-edit-topic?') && (
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/plus"
          className="tw:ml-4 tw:mt-1"
          label={translate('translation.add', 'Add new')}
          event={event('add-translation-language')}
        />
      )}
    </div>
  </div>
))
