import type { KeyboardEvent } from 'react'
import type { Id } from '#domain/ids'
import { citationStyle } from '#domain/notes'
import { event, view } from '#page/core'
import { BlockFieldContainer, CitationRules } from '#page/editor'
import { Ledger, LedgerHint } from '#page/kit'
import { footnoteOrder } from '../types'

const Footnote = view<{ id: Id }>('footnotes/footnote', ({ id }, context) => {
  const { subscribe, dispatch, translate } = context
  const label = subscribe('footnote-labels')[id] ?? ''
  const canEdit = subscribe('can-edit-topic?')
  const placeholder = translate('footnotes.empty', 'What it says')
  // Its number stands in the text, but the note is gone: whoever presses here writes it again.
  const isLost = subscribe('paragraph-by-id', id) === undefined
  const back = ({ key }: KeyboardEvent) => {
    if (key === 'Escape') dispatch(event('go-to-footnote', { footnoteId: id }))
  }
  return (
    <li
      className="tw:grid tw:grid-cols-[20px_1fr] tw:touch:grid-cols-[44px_1fr] tw:touch:items-center tw:gap-x-3 tw:py-1 tw:pr-5 tw:pl-4"
      onKeyDown={back}
    >
      <button
        type="button"
        className="tw:self-start tw:justify-self-end tw:text-xs tw:leading-5 tw:text-faint-foreground tw:tabular-nums tw:transition-colors tw:hover:text-foreground tw:touch:size-11 tw:touch:text-center"
        aria-label={translate('footnotes.show', 'Show footnote %1 in the text', [label])}
        onClick={() => dispatch(event('go-to-footnote', { footnoteId: id }))}
      >
        {label}
      </button>
      {isLost && canEdit ? (
        <button
          type="button"
          className="tw:min-w-0 tw:cursor-text tw:text-left tw:written tw:text-xs tw:leading-5 tw:text-faint-foreground tw:phone:text-base tw:phone:leading-6"
          onClick={() => dispatch(event('edit-footnote', { footnoteId: id }))}
        >
          {placeholder}
        </button>
      ) : (
        <BlockFieldContainer
          paragraphId={id}
          orderPath={footnoteOrder}
          keys={undefined}
          placeholder={placeholder}
          readOnly={!canEdit}
          className="tw:min-w-0 tw:written tw:text-xs tw:leading-5 tw:text-foreground tw:phone:text-base tw:phone:leading-6"
        />
      )}
    </li>
  )
})

/** All footnotes with their texts, as they follow each other in the document. */
export const FootnotesPanel = view('footnotes/footnotes-panel', (_props, { subscribe, translate }) => {
  const ids = subscribe('cited-footnotes')
  if (ids.length === 0)
    return (
      <LedgerHint>
        {translate('footnotes.hint', 'Footnotes appear here. Add one at the caret with the asterisk under the page.')}
      </LedgerHint>
    )
  return (
    <Ledger>
      <CitationRules
        sources={subscribe('cited-sources')}
        style={citationStyle({ format: subscribe('document-format') })}
      />
      <ol
        aria-label={translate('sidebar.footnotes', 'Footnotes')}
        // They are printed with the text, and stand in its typeface.
        className={subscribe('script-font-state')?.fontClass}
      >
        {ids.map((id) => (
          <Footnote key={id} id={id} />
        ))}
      </ol>
    </Ledger>
  )
})
