/*
 * Sends the question about the outline to the assistant, and turns accepting or discarding its
 * suggestions into document operations.
 */
import { acceptSuggestions, outlineItems, setOutlineItems } from '#domain/assistant'
import { emptyRichText } from '#domain/document'
import { defineEvents, defineSubscriptions, event, stable, uiValue } from '#page/core'

export const outlineEvents = defineEvents({
  'ask-outline-question': ({ db }) => {
    // A question of nothing but spaces isn't sent. The stored one is reset on success alone, so a
    // failed request doesn't cost the user their text.
    const question = uiValue(db, 'outline-question') ?? emptyRichText
    return question.text.trim()
      ? {
          dispatch: [
            event('ask-assistant', {
              key: 'outline',
              wish: ['ask-outline-question', { question }],
              onSuccess: event('set-ui-value', { key: 'outline-question' }),
            }),
          ],
        }
      : undefined
  },
  'accept-outline-suggestions': ({ db: { document } }, { itemId }) =>
    document && { docOps: acceptSuggestions(document, itemId) },
  'discard-outline-suggestions': ({ db: { document } }, { itemId }) => {
    // The spread keeps the suggestions and other fields of the item; only its status changes.
    const item = document?.outlineAssist?.[itemId]
    return item && { docOps: [setOutlineItems({ [itemId]: { ...item, status: 'rejected' } })] }
  },
})

export const outlineSubscriptions = defineSubscriptions({
  'outline-assist': () =>
    stable((subscribe) => {
      // Without a document the list is empty, so views can map over it at once.
      const document = subscribe('document')
      return document ? outlineItems(document) : []
    }),
})
