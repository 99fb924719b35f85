/*
 * Draws one alternate wording of a paragraph: a row of tools for those who may edit, and below it
 * either the wording with its changed words marked or a paragraph view to write in. Key presses
 * are caught on the surrounding article in the capture phase, so they are judged before the text
 * inside gets them. The tools change nothing themselves; they carry events naming the paragraph
 * and the alternate, and the drawing follows from props and subscriptions. Within a session the
 * row also tells what the assistant was asked or did, and offers to keep the alternate or have it
 * reworked.
 */
import type { KeyboardEvent } from 'react'
import { editLabel } from '#domain/assistant'
import { paragraphPlainText, richtextKeys } from '#domain/document'
import type { Id } from '#domain/ids'
import { event, type System, type Translate, view } from '#page/core'
import { ChangedWords, ParagraphView, textStyle } from '#page/editor'
import { UiKitButton, type UiKitButtonProps } from '#page/kit'
import { alternatesOrder } from '../subscriptions'

/**
 * An alternate is one paragraph and stays one: keys that would part it, or join it with the next, do nothing.
 */
function keepWhole({ db }: System, event: KeyboardEvent): void {
  // Without a focus neither edge test can hold, which leaves Enter as the one key that is stopped
  // for parting the text.
  const focus = db.ui.focusState
  const text = focus && db.document?.paragraphs[focus.paragraphId]?.content?.text
  // A key at an edge matters only with a collapsed selection: with three characters selected from
  // offset 0, Backspace removes those and stays inside the paragraph. In a text of 12 characters
  // Delete is stopped at offset 12 and let through at 11. A missing text counts as length 0, so
  // there both Backspace and Delete are stopped.
  const atEdge = (offset: number) => focus?.length === 0 && focus.offset === offset
  const parts =
    event.key === 'Enter' ||
    (event.key === 'Backspace' && atEdge(0)) ||
    (event.key === 'Delete' && atEdge(text?.length ?? 0))
  if (parts) event.preventDefault()
  // Stopping in the capture phase keeps the key from the handlers further in. Tab isn't among the
  // parting keys, so its browser default stays in force.
  if (parts || event.key === 'Tab') event.stopPropagation()
}

const Tool = (props: Pick<UiKitButtonProps, 'icon' | 'tooltip' | 'event' | 'disabled'>) => (
  <UiKitButton variant="quiet" size="sm" {...props} />
)

interface MarkedProps {
  paragraphId: Id
  alternateId: Id
}

/** What is other than in the script, word by word. */
const MarkedWording = view<MarkedProps>('alternates/marked-wording', ({ paragraphId, alternateId }, { subscribe }) => {
  // If the paragraph itself is gone, its old text counts as empty and the whole alternate shows as
  // new. If the alternate is gone, no fields are drawn.
  const [now, then] = [subscribe('paragraph-by-id', paragraphId), subscribe('paragraph-by-id', alternateId)]
  // The look comes from the alternate's own kind, which may differ from the paragraph's. A kind
  // without a format falls back to an empty one.
  const format = subscribe('document-format').elements[subscribe('paragraph-kind', alternateId) ?? ''] ?? {}
  return (
    <div className="paragraph">
      <div className="paragraph-row">
        <div className="paragraph-text tw:whitespace-pre-wrap" style={textStyle(format)}>
          {then &&
            richtextKeys(then).map((field) => (
              <div key={field}>
                <ChangedWords
                  before={now ? paragraphPlainText(now, field) : ''}
                  after={paragraphPlainText(then, field)}
                />
              </div>
            ))}
        </div>
      </div>
    </div>
  )
})

/**
 * The edits are joined in their order, with a comma between them. An id without a translation or a
 * known label is shown as it is, and no edits give an empty text.
 */
const labelOf = (edits: readonly string[], translate: Translate): string =>
  edits.map((id) => translate(`assistant.edit-${id}`, editLabel(id) ?? id)).join(', ')

interface AlternateProps {
  paragraphId: Id
  alternateId: Id
  canEdit: boolean
  /** The sitting with the assistant that it is of. */
  session?: Id
  /**
   * Shows the marked wording in place of the paragraph view. Pointer down on it toggles a flag
   * kept per paragraph, not per alternate, so the alternates listed for that paragraph change over
   * together.
   */
  isMarked?: boolean
}

export const Alternate = view<AlternateProps>('alternates/alternate', (props, context) => {
  const { paragraphId, alternateId, canEdit, session, isMarked = false } = props
  const { subscribe, dispatch, translate, system } = context
  // Outside a session neither value is read, and the row's text stays empty while still taking up
  // the space that pushes the tools to the right.
  const { aiEdits, aiRequest } = (session && subscribe('paragraph-by-id', alternateId)) || {}
  // Asked without an id: a running edit disables both rework tools here, whichever alternate it is
  // for.
  const isBusy = subscribe('ai-edit') !== undefined
  // Shared by both rework tools, which differ in `improve` alone. The fallback for the key just
  // satisfies the type, as those tools are drawn only with a session.
  const rework = { paragraphId, baseAlternateId: alternateId, sessionKey: session ?? '' }
  return (
    <article className="tw:relative tw:pb-5" onKeyDownCapture={(event) => keepWhole(system, event)}>
      {canEdit && (
        <div className="tw:flex tw:items-center tw:justify-end tw:gap-1 tw:px-2 tw:font-ui">
          {aiRequest ? (
            <span className="tw:min-w-0 tw:flex-1 tw:truncate tw:text-xs tw:text-info">{aiRequest}</span>
          ) : (
            <span className="tw:min-w-0 tw:flex-1 tw:truncate tw:text-xs tw:text-muted-foreground">
              {labelOf(aiEdits ?? [], translate)}
            </span>
          )}
          <Tool
            icon="phosphor/arrows-left-right"
            tooltip={translate('alternates.switch', 'Switch into document')}
            event={event('alternate-switch', { paragraphId, alternateId })}
          />
          <Tool
            icon="phosphor/trash"
            tooltip={translate('alternates.remove', 'Remove')}
            event={event('remove-alternate', { paragraphId, alternateId })}
          />
          {session && (
            <Tool
              icon="phosphor/stack-plus"
              tooltip={translate('alternates.keep', 'Save as alt')}
              event={event('keep-alternate', { paragraphId, alternateId })}
            />
          )}
          {session && subscribe('ai-available?') && (
            <>
              <Tool
                icon="phosphor/sparkle"
                tooltip={translate('assistant.edit-improve', 'Make it better')}
                disabled={isBusy}
                event={event('generate-ai-alternate', { ...rework, improve: true })}
              />
              <Tool
                icon="phosphor/arrows-split"
                tooltip={translate('assistant.edit-vary', 'Generate a variation')}
                disabled={isBusy}
                event={event('generate-ai-alternate', rework)}
              />
            </>
          )}
        </div>
      )}
      {isMarked ? (
        // Whoever wants to write in it gets the plain text.
        <div onPointerDown={() => dispatch(event('toggle-ui-flag', { key: ['alternate-marks-hidden', paragraphId] }))}>
          <MarkedWording {...{ paragraphId, alternateId }} />
        </div>
      ) : (
        <ParagraphView paragraphId={alternateId} orderPath={alternatesOrder(paragraphId)} readOnly={!canEdit} />
      )}
    </article>
  )
})
