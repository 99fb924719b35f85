/*
 * Switches the translation mode and keeps the document's list of translation languages. The
 * languages belong to the document and change through document operations, while the mode and the
 * chosen language are page state under ui.translation. The subscriptions join the two, with
 * fallbacks for when nothing is chosen or focused.
 */
import type { Id } from '#domain/ids'
import { keyText } from '#domain/paths'
import { type TranslationLanguage, translationLanguages } from '#domain/translation'
import { type AppDb, at, defineEvents, defineSubscriptions, event, set, stable } from '#page/core'

export const translationMode = 'translation-mode'

/**
 * The sidebar's mode decides, not the flag under ui.translation.
 */
const isOn = ({ ui }: AppDb): boolean => ui.rightSidebar?.mode === translationMode

/**
 * Replaces one language at its own path and leaves the others alone. The old value is undefined
 * for a language being added, the new one for a language being removed.
 */
const changed = ({ document }: AppDb, languageId: Id, language: TranslationLanguage | undefined) =>
  [
    [
      'set-fields',
      {
        old: { [keyText(['translationLanguages', languageId])]: document?.translationLanguages?.[languageId] },
        new: { [keyText(['translationLanguages', languageId])]: language },
      },
    ],
  ] as const

export const events = defineEvents({
  'open-translation-mode': ({ db }, { open, close, fromSidebar }) => {
    // close wins over open, and without either the mode toggles: if it is on, {} turns it off and
    // { open: true } leaves it on.
    const next = !close && (open ?? !isOn(db))
    // Turning off drops the chosen language too. A call from the sidebar skips the tab event, as
    // the sidebar has already changed.
    return {
      dbUpdates: [set(['ui', 'translation'], next ? { ...db.ui.translation, on: true } : undefined)],
      dispatchAfter: [
        ...(fromSidebar ? [] : [event('show-right-sidebar-tab', next ? { mode: translationMode } : {})]),
        event('set-url-query', { key: 'mode', ...(next && { value: 'translation' }) }),
      ],
    }
  },
  'choose-translation-language': (_context, { languageId }) => ({
    dbUpdates: [set(['ui', 'translation'], { on: true, language: languageId })],
  }),
  'add-translation-language': ({ db, newId, now }) => {
    // One id for both updates, so the new language is also the chosen one.
    const id = newId()
    return {
      docOps: changed(db, id, { id, name: '', addedAt: now }),
      dbUpdates: [set(['ui', 'translation'], { on: true, language: id })],
      // Its name may be typed before there is a field for it.
      awaitText: 'here',
      dispatch: [{ event: event('focus-element', { id: 'language-name' }) }],
    }
  },
  'rename-translation-language': ({ db }, { languageId, name }) => {
    const language = db.document?.translationLanguages?.[languageId]
    return language && { docOps: changed(db, languageId, { ...language, name }) }
  },
  'remove-translation-language': ({ db }, { languageId }) => ({ docOps: changed(db, languageId, undefined) }),
})

export const subscriptions = defineSubscriptions({
  'translation-mode?': () => (subscribe) =>
    subscribe('right-sidebar')?.mode === translationMode && !subscribe('narrow-screen?'),
  'translation-languages': () =>
    stable((subscribe) => {
      const document = subscribe('document')
      return document ? translationLanguages(document) : []
    }),
  'translation-language': () => (subscribe) => {
    const languages = subscribe('translation-languages')
    const chosen = subscribe('chosen-translation-language')
    // A choice that is no longer in the list, as after a removal, falls back to the first
    // language.
    return (languages.find(({ id }) => id === chosen) ?? languages[0])?.id
  },
  'chosen-translation-language': () => at('ui', 'translation', 'language'),
  'translated-scene': () => (subscribe) => {
    const id = subscribe('focused-paragraph-id')
    // Without a focused paragraph, or with one outside any scene, the first scene is taken.
    return (id && subscribe('analysis')?.paragraphs.get(id)?.sceneId) || subscribe('ids-of-kind', 'scene')?.[0]
  },
})
