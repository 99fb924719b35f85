import { type FormEvent, useState } from 'react'
import { flushSync } from 'react-dom'
import { event, type Modals, view } from '#page/core'
import { modalTitleId, UiDialogContent, UiSelect, UiTextarea, UiTextField } from '#page/kit'

/** Which source is meant, and which place in it. In a note the quoted words come with it. */
export const CiteDialog = view<{ info: Modals['cite'] }>('notes/cite-dialog', (props, context) => {
  const { subscribe, dispatch, translate, system } = context
  const { sourceId: wanted, ...place } = props.info
  const known = subscribe('paragraph-by-id', place.paragraphId)
  const sources = subscribe('source-ids')
  const inFootnote = place.orderPath[1] === 'footnotes'
  const [sourceId, setSourceId] = useState(wanted ?? ((inFootnote && known?.sourceId) || sources[0]))
  const [locator, setLocator] = useState((inFootnote && known?.locator) || '')
  const [words, setWords] = useState('')
  const quotes = place.orderPath[1] === 'paragraphs'
  const submit = (formEvent: FormEvent) => {
    formEvent.preventDefault()
    if (!sourceId) return
    dispatch(
      event('cite-source', {
        place,
        citation: { sourceId, locator: locator.trim() || undefined },
        words: words.trim(),
      }),
    )
    if (inFootnote || quotes) return
    // The closing dialog puts the caret back where it was; the next word goes behind the number.
    flushSync(() => system.flush())
    dispatch(event('focus-paragraph', { paragraphId: place.paragraphId, offset: place.offset + 1 }))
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
