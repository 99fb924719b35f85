/*
 * Shows a note with its title, facts, relations and paragraphs, and puts it in the panel beside
 * the text. NotePanel looks after the frame, the colour and the tools, while NoteText draws the
 * sheet and is also used for a source that stands in place of the document. Paragraphs come from
 * the note's own order, and each is drawn as free text or as a quotation, depending on its kind.
 */
import { type ComponentProps, Suspense, useEffect } from 'react'
import { childOrder } from '#domain/document'
import type { Id } from '#domain/ids'
import { notesOrder } from '#domain/notes'
import { event, view } from '#page/core'
import { FreeParagraph, InlineFieldContainer } from '#page/editor'
import { lazyPart, type MenuItem, UiColorDot, UiDropdown, UiKitButton } from '#page/kit'
import { FormattingToolbar, PanelFrame, Parts } from '../../workspace'
import { SelectionMenu } from './selection-menu'
import './notes.css'

/**
 * Loaded when first shown, so each use stands within a Suspense, which shows nothing until the
 * part is there.
 */
const CitationBlock = lazyPart(async () => (await import('./citation-block')).CitationBlock)
const SourceFacts = lazyPart(async () => (await import('./citation-block')).SourceFacts)

/**
 * One reference and several have texts of their own to translate; with none, nothing is shown. A
 * reference without words is listed as untitled.
 */
const Backlinks = view<{ noteId: Id }>('notes/backlinks', ({ noteId }, { subscribe, translate }) => {
  const ids = subscribe('note-references', noteId)
  if (ids.length === 0) return null
  return (
    <UiDropdown
      size="xs"
      label={
        ids.length === 1
          ? translate('notes.backlink', '1 backlink')
          : translate('notes.backlinks', '%1 backlinks', [ids.length])
      }
      items={ids.map(
        (id): MenuItem => ({
          key: id,
          label: subscribe('reference-text', id) || translate('editor.untitled', 'Untitled'),
          written: true,
          event: event('go-to-reference', { paragraphId: id }),
        }),
      )}
    />
  )
})

/** Where a note belongs: in another one, and to what it was written about. */
const About = view<{ noteId: Id }>('notes/about', ({ noteId }, { subscribe, translate }) => {
  const { cardId } = subscribe('paragraph-by-id', noteId) ?? {}
  const parentId = subscribe('note-owner', noteId)
  const about = cardId ? subscribe('paragraph-by-id', cardId) : undefined
  // A title of nothing but spaces is trimmed to '' and gives way to the content. If both are empty
  // there is no button, even though cardId is set.
  const aboutText = about?.title?.text.trim() || about?.content?.text.trim()
  // Without an owner, a subject or a backlink the whole line is left out, so that no empty
  // paragraph remains.
  if (!parentId && !aboutText && subscribe('note-references', noteId).length === 0) return null
  return (
    <p className="note-about">
      {parentId && (
        <UiKitButton
          variant="quiet"
          size="xs"
          className="tw:written tw:min-w-0 tw:shrink"
          label={subscribe('note-title', parentId) || translate('editor.untitled', 'Untitled')}
          event={event('open-note', { noteId: parentId })}
        />
      )}
      {cardId && aboutText && (
        <UiKitButton
          variant="quiet"
          size="xs"
          icon="phosphor/arrow-bend-right-up"
          className="tw:written tw:min-w-0 tw:shrink"
          label={aboutText}
          event={event('go-to-reference', { paragraphId: cardId })}
        />
      )}
      <Backlinks noteId={noteId} />
    </p>
  )
})

/**
 * Takes the same props as FreeParagraph and hands them on whole, so either kind can stand in the
 * list. The kind is subscribed to here, so a change of it swaps the view.
 */
const NoteParagraph = view<ComponentProps<typeof FreeParagraph>>('notes/note-paragraph', (props, context) =>
  context.subscribe('paragraph-kind', props.paragraphId) === 'citation' ? (
    <Suspense>
      <CitationBlock {...props} />
    </Suspense>
  ) : (
    <FreeParagraph {...props} />
  ),
)

/** A note's title and text, on a sheet of its own. */
export const NoteText = view<{ noteId: Id }>('notes/note-text', ({ noteId }, context) => {
  const { subscribe, dispatch, translate, system } = context
  const orderPath = childOrder(noteId)
  // A note can be without an order of its own; it is then shown like one without paragraphs.
  const ids = subscribe('order-ids', orderPath) ?? []
  const canEdit = subscribe('can-edit-topic?')
  // Leads from the title into the text on Enter, Tab or arrow down. The true it returns tells the
  // field that the key is dealt with; for other keys the callback gives false.
  const writeOn = () => {
    // The title field is flushed before the focus leaves it.
    system.components.fields.flush()
    // The caret goes to the start of the first paragraph. Without one there is nothing to focus,
    // so write-in-note is asked for instead.
    dispatch(ids[0] ? event('focus-paragraph', { paragraphId: ids[0], orderPath, offset: 0 }) : event('write-in-note'))
    return true
  }
  return (
    <article id="note-contents" className="note-text">
      <InlineFieldContainer
        paragraphId={noteId}
        orderPath={notesOrder}
        field="title"
        // What cites a source says its title, too: both change together, in its dialog.
        readOnly={!canEdit || subscribe('paragraph-by-id', noteId)?.source !== undefined}
        className="note-title"
        label={translate('notes.title', 'Title')}
        placeholder={subscribe('note-title', noteId) || translate('notes.title', 'Title')}
        keys={(name) => ['Enter', 'Tab', 'ArrowDown'].includes(name) && writeOn()}
      />
      {subscribe('paragraph-by-id', noteId)?.source && (
        <Suspense>
          <SourceFacts noteId={noteId} />
        </Suspense>
      )}
      <About noteId={noteId} />
      {ids.map((id, index) => (
        <NoteParagraph
          key={id}
          paragraphId={id}
          orderPath={orderPath}
          readOnly={!canEdit}
          placeholder={ids.length === 1 && index === 0 ? translate('notes.write', 'Write something down') : undefined}
        />
      ))}
      <button
        type="button"
        tabIndex={-1}
        aria-label={translate('stash.to-end', 'To the end of the text')}
        className="tw:min-h-24 tw:flex-1 tw:cursor-text tw:outline-none"
        onClick={() => dispatch(event('write-in-note'))}
      />
    </article>
  )
})

/**
 * Stands in the panel while no note is open; the button to add one needs the right to edit.
 */
const NoNote = view('notes/no-note', (_props, { subscribe, translate }) => (
  <div className="tw:flex tw:h-full tw:flex-col tw:items-center tw:justify-center tw:gap-3 tw:p-8 tw:text-center tw:text-muted-foreground">
    {translate('notes.choose', 'Choose a note to work on, or begin a new one.')}
    {subscribe('can-edit-topic?') && (
      <UiKitButton variant="outline" label={translate('notes.add', 'Add note')} event={event('add-note', {})} />
    )}
  </div>
))

/** The open note beside the text. */
export const NotePanel = view('notes/note-panel', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const noteId = subscribe('open-note-id')
  // An id alone isn't enough, as it can outlast its note. A paragraph that is gone has no kind.
  const exists = noteId !== undefined && subscribe('paragraph-kind', noteId) !== undefined
  // Undo, or somebody else, can take the note away.
  useEffect(() => {
    // Without an id, open-note closes the note, so the id that leads nowhere doesn't stay. Nothing
    // is dispatched when no note was open in the first place.
    if (noteId !== undefined && !exists) dispatch(event('open-note', { keepKeyboard: true }))
  }, [exists])
  // Shared by the empty panel and the one with a note, so both have the same label and close in
  // the same way.
  const frame = { label: translate('notes.note', 'Note'), onClose: () => dispatch(event('close-note')) }
  // The empty panel is shown only while the second note is open; otherwise nothing is drawn.
  if (!exists)
    return (
      subscribe('secondary-note-open?') && (
        <PanelFrame {...frame} head={null}>
          <NoNote />
        </PanelFrame>
      )
    )
  // Also passed as the old value when another colour is chosen.
  const color = subscribe('paragraph-by-id', noteId)?.color
  const { place, paragraphId, orderPath } = subscribe('focus-state') ?? {}
  // In the title the focused paragraph is the note itself; in the text the note is the third part
  // of the order path. Both have to be asked, or the tools would be missing in one of them.
  const isHere = place === 'notes' && (paragraphId === noteId || orderPath?.[2] === noteId)
  return (
    <PanelFrame
      key={noteId}
      {...frame}
      head={
        <div className="tw:ml-auto tw:flex tw:items-center tw:gap-1">
          <Parts place="note-tools" />
          <UiColorDot
            color={color}
            disabled={!subscribe('can-edit-topic?')}
            onChange={(next) => dispatch(event('set-fields', { id: noteId, old: { color }, new: { color: next } }))}
          />
        </div>
      }
    >
      <NoteText noteId={noteId} />
      {isHere && <SelectionMenu />}
      {isHere && !subscribe('narrow-screen?') && (
        <div className="tw:sticky tw:bottom-3 tw:flex tw:justify-center tw:px-3">
          <FormattingToolbar inNote />
        </div>
      )}
    </PanelFrame>
  )
})
