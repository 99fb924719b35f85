/*
 * Asks for a source and a locator, and for the quoted words where they are wanted, and sends them
 * off as cite-source. The place comes in with the modal's info and is passed on unchanged. If the
 * source has still to be added, the place goes with it to the source dialog, so that citing can go
 * on from there.
 */
import { type FormEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { event, type Modals, view } from '#page/core'
import { modalTitleId, UiDialogContent, UiSelect, UiTextarea, UiTextField } from '#page/kit'

/** Which source is meant, and which place in it. In a note the quoted words come with it. */
export const CiteDialog = view<{ info: Modals['cite'] }>('notes/cite-dialog', (props, context) => {
  const { subscribe, dispatch, translate, system } = context
  const { sourceId: wanted, ...place } = props.info
  const sources = subscribe('source-ids')
  // The source asked for comes first, else the first of the list. Without any sources this is
  // undefined, which disables the button and makes submit do nothing.
  const [sourceId, setSourceId] = useState(wanted ?? sources[0])
  const [locator, setLocator] = useState('')
  const [words, setWords] = useState('')
  const quotes = place.orderPath[1] === 'paragraphs'
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    if (!sourceId) return
    // A function, since it is called before and after citing and has to read the current document
    // each time.
    const length = () => system.db.document?.paragraphs[place.paragraphId]?.content?.text.length ?? 0
    const before = length()
    dispatch(
      event('cite-source', {
        place,
        citation: { sourceId, locator: locator.trim() || undefined },
        words: words.trim(),
      }),
    )
    // A new quotation gets the focus from cite-source itself.
    if (quotes) return
    // The closing dialog puts the caret back where it was; the next word goes behind what was written there.
    flushSync(() => system.flush())
    // What the text grew by moves the caret: at offset 12, a text that goes from 40 to 41
    // characters puts it at 13. The flush has to come first, as the length is read from the
    // database and must include the citation.
    dispatch(event('focus-paragraph', { ...place, offset: place.offset + length() - before }))
    flushSync(() => system.flush())
  }
  return (
    <form className="tw:contents" onSubmit={submit}>
      <UiDialogContent
        titleId={modalTitleId}
        title={translate('sources.cite', 'Cite a source')}
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        buttons={[
          {
            label: translate('sources.add', 'Add source'),
            event: event('open-modal', { modalKey: 'source', info: { cite: place } }),
          },
          { label: translate('sources.cite-short', 'Cite'), submit: true, disabled: !sourceId },
        ]}
      >
        {sources.length === 0 ? (
          <p className="tw:text-muted-foreground">
            {translate('sources.none', 'There are no sources yet. Add the first one, then cite it.')}
          </p>
        ) : (
          <>
            <div className="tw:flex tw:flex-col tw:gap-2">
              <span id="cited-source" className="tw:font-medium">
                {translate('sources.source', 'Source')}
              </span>
              <UiSelect
                aria-labelledby="cited-source"
                value={sourceId}
                options={sources.map((id) => ({ value: id, label: subscribe('note-title', id), written: true }))}
                onChange={(value) => setSourceId(String(value))}
              />
            </div>
            <UiTextField
              label={translate('sources.locator', 'Page or place')}
              autoFocus
              value={locator}
              onChange={(value) => setLocator(String(value ?? ''))}
            />
            {quotes && (
              <UiTextarea
                label={translate('sources.quotation', 'Quotation')}
                value={words}
                onChange={(value) => setWords(String(value ?? ''))}
              />
            )}
          </>
        )}
      </UiDialogContent>
    </form>
  )
})
