/*
 * Draws a quotation in a note with its origin and its actions, and the line of facts at the head
 * of a source. Both word a reference with citation() in the style of the document's format, so a
 * change of style shows in both. The block changes nothing itself: its buttons carry events, and
 * its handle starts a drag that the text takes as a drop.
 */
import type { OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { citation, citationStyle } from '#domain/notes'
import { event, view } from '#page/core'
import { FreeParagraph } from '#page/editor'
import { carryWhole, dragSource, RichTextView, UiIcon, UiKitButton } from '#page/kit'

interface CitationBlockProps {
  paragraphId: Id
  orderPath: OrderPath
  readOnly?: boolean
}

/** Whose words they are: as a reference says it, or by the title of the note that they come from. */
const Origin = view<{ paragraphId: Id }>('notes/origin', ({ paragraphId }, { subscribe }) => {
  // The locator belongs to the quotation and not to the source, so two quotations from one source
  // can name different pages.
  const { sourceId = '', locator } = subscribe('paragraph-by-id', paragraphId) ?? {}
  const source = subscribe('paragraph-by-id', sourceId)
  if (!source) return null
  // Only a note with source facts can be worded as a reference. Words taken from a plain note show
  // that note's title instead, and the locator is left out.
  if (source.source)
    return (
      <RichTextView
        text={citation(source, { style: citationStyle({ format: subscribe('document-format') }), suffix: locator })}
      />
    )
  return (
    <>
      <UiIcon icon="phosphor/note" size={12} /> {subscribe('note-title', sourceId)}
    </>
  )
})

/** Words of somebody else in a note. By its handle a quotation is dragged into the text. */
export const CitationBlock = view<CitationBlockProps>('notes/citation-block', (props, context) => {
  // Read-only takes away the handle and the buttons that send, append or delete. The way to the
  // source stays, as it changes nothing in the document.
  const { paragraphId, orderPath, readOnly } = props
  const { subscribe, translate } = context
  // The button that leads to the source also needs this id to be among the note ids, so it goes
  // away when the source is deleted while the quotation still names it.
  const sourceId = subscribe('paragraph-by-id', paragraphId)?.sourceId
  const noteId = orderPath[2]
  // Sending makes sense only from a second note: the button needs an open main note that isn't the
  // one this quotation stands in.
  const mainId = subscribe('open-note-id')
  // Shared by the buttons below; as const keeps the literal types of variant and size, which would
  // otherwise widen to string.
  const button = { variant: 'quiet', size: 'xs', iconSize: 16 } as const
  return (
    <blockquote className="citation">
      {!readOnly && (
        <span
          className="citation-grip no-sel"
          title={translate('sources.drag', 'Drag into the text')}
          {...dragSource(context, {
            kind: 'citation',
            id: paragraphId,
            name: subscribe('paragraph-text', paragraphId)?.text ?? '',
            picture: carryWhole('.citation'),
            effect: 'copyMove',
          })}
        >
          <UiIcon icon="phosphor/dots-six-vertical" size={16} />
        </span>
      )}
      <FreeParagraph {...props} />
      <footer>
        <span className="tw:min-w-0 tw:flex-1">
          <Origin paragraphId={paragraphId} />
        </span>
        <span className="citation-actions">
          {!readOnly && subscribe('secondary-note-open?') && mainId && mainId !== noteId && (
            <UiKitButton
              {...button}
              icon="phosphor/arrow-bend-right-up"
              tooltip={translate('sources.send', 'Send to main note')}
              event={event('send-citation-to-note', { citationId: paragraphId, noteId: mainId })}
            />
          )}
          {!readOnly && (
            <>
              <UiKitButton
                {...button}
                icon="phosphor/list-plus"
                tooltip={translate('sources.append', 'Append paragraph')}
                event={event('insert-new-paragraph', { afterId: paragraphId, orderPath, kind: 'general' })}
              />
              <UiKitButton
                {...button}
                icon="phosphor/trash"
                tooltip={translate('sources.remove', 'Remove citation')}
                event={event('delete-paragraph', { paragraphId, orderPath })}
              />
            </>
          )}
          {sourceId && subscribe('note-ids').includes(sourceId) && (
            <UiKitButton
              {...button}
              icon="phosphor/arrow-square-out"
              tooltip={translate('sources.go', 'Go to source')}
              event={event('open-source', { sourceId })}
            />
          )}
        </span>
      </footer>
    </blockquote>
  )
})

/** Of a source: what is known of it, and a way to say more. */
export const SourceFacts = view<{ noteId: Id }>('notes/source-facts', ({ noteId }, context) => {
  const { subscribe, translate } = context
  const source = subscribe('paragraph-by-id', noteId)
  // A source without any facts has an empty object here, which is truthy, so it still gets its
  // line and the button to fill it in.
  if (!source?.source) return null
  return (
    <p className="source-facts">
      <RichTextView text={citation(source, { style: citationStyle({ format: subscribe('document-format') }) })} />
      {subscribe('can-edit-topic?') && (
        <UiKitButton
          variant="quiet"
          size="xs"
          icon="phosphor/pencil-simple"
          iconSize={16}
          tooltip={translate('sources.edit', 'Edit source')}
          event={event('open-modal', { modalKey: 'source', info: { sourceId: noteId } })}
        />
      )}
    </p>
  )
})
