/*
 * Draws one step of a task with the assistant: either what was requested, or what the assistant is
 * doing and what came of it. `Step` first settles whether the step runs, has ended or was broken
 * off, gets a wording from `aboutStep`, and puts the results below. The parts for notes, comments
 * and copies are given ids and look up the present state themselves, so a later deletion, merge or
 * discard shows in an old step too. Presses only dispatch events; no state is kept here.
 */
import type { ReactNode } from 'react'
import { type AiStep, type CopyEdits, isRunning } from '#domain/assistant'
import type { Id } from '#domain/ids'
import { event, type Translate, view } from '#page/core'
import { ChangedWords } from '#page/editor'
import { LoadingDots, UiIcon, UiKitButton, UiPressable } from '#page/kit'
import { CommentText } from '../../comments'
import { Answer } from './answer'

const Line = ({ icon, children }: { icon: 'phosphor/check' | 'phosphor/warning'; children: ReactNode }) => (
  <div className="tw:grid tw:grid-cols-[12px_1fr] tw:gap-2 tw:text-xs tw:text-muted-foreground">
    <UiIcon icon={icon} size={12} className={icon === 'phosphor/check' ? 'tw:mt-0.5 tw:text-success' : 'tw:mt-0.5'} />
    <span className="tw:wrap-anywhere">{children}</span>
  </div>
)

/** What the assistant wrote down, as long as nobody has deleted it. */
const Note = view<{ noteId: Id }>('assistant/note', ({ noteId }, { subscribe, translate }) =>
  subscribe('paragraph-kind', noteId) ? (
    <UiKitButton
      variant="outline"
      size="sm"
      icon="phosphor/note"
      className="tw:justify-self-start"
      label={subscribe('note-title', noteId)}
      event={event('open-note', { noteId })}
    />
  ) : (
    <Line icon="phosphor/check">{translate('assistant.note-gone', 'The note was deleted.')}</Line>
  ),
)

/** One of the comments that the assistant wrote beside the text; who presses it sees where. */
const Remark = view<{ commentId: Id }>('assistant/remark', ({ commentId }, { subscribe, dispatch }) => {
  const thread = subscribe('comment-thread', commentId)
  // A comment that can't be found or was deleted vanishes without a word, whereas a deleted note
  // leaves a line that says so.
  if (!thread || thread.root.deleted) return undefined
  return (
    <UiPressable
      className="tw:-mx-2 tw:rounded-md tw:px-2 tw:py-1 tw:text-left tw:text-sm tw:wrap-anywhere tw:hover:bg-light-ui-off"
      onClick={() => dispatch(event('open-linked-comment', { commentId }))}
    >
      {thread.root.content.text}
    </UiPressable>
  )
})

/** A copy with other words, which its reader takes or leaves. */
const Copy = view<{ edits: CopyEdits }>('assistant/copy', ({ edits }, { subscribe, translate }) => {
  const { draftId, name, edited, example } = edits
  const info = subscribe('draft-info', draftId)
  // A merge is looked at before the archive, so a draft that is both reads as merged. Without a
  // fate the number of changed paragraphs stands in its place. While the draft's info is unknown
  // there is no fate either, and the buttons below stay away because they need both the info and
  // an open draft.
  const fate = info?.mergedAt
    ? translate('assistant.merged', 'Merged')
    : info?.archived
      ? translate('assistant.discarded', 'Discarded')
      : undefined
  return (
    <section
      aria-label={name}
      className="tw:mt-1 tw:grid tw:gap-2 tw:rounded-[2px] tw:bg-page tw:px-4 tw:pt-3 tw:pb-2 tw:shadow-page"
    >
      <h3 className="tw:flex tw:items-center tw:gap-2">
        <UiIcon icon="phosphor/git-branch" className="tw:text-icon" />
        <span className="tw:written tw:min-w-0 tw:wrap-anywhere">{name}</span>
      </h3>
      <p className="script-text tw:written tw:line-clamp-6 tw:text-xs tw:leading-4.5 tw:wrap-anywhere">
        <ChangedWords {...example} />
      </p>
      <p className="tw:text-xs tw:text-faint-foreground">
        {fate ??
          (edited === 1
            ? translate('assistant.one-paragraph', '1 paragraph changed')
            : translate('assistant.paragraphs', '%1 paragraphs changed', [edited]))}
      </p>
      {info && !fate && (
        <div className="tw:-mr-2 tw:flex tw:gap-1">
          <UiKitButton
            variant="outline"
            size="sm"
            label={translate('assistant.review', 'Review changes')}
            event={event('merge/open', { mergeId: draftId })}
          />
          <UiKitButton
            variant="quiet"
            size="sm"
            label={translate('assistant.discard', 'Discard')}
            event={event('set-draft-archived', { draftId, archived: true })}
          />
        </div>
      )}
    </section>
  )
})

/** The headings stand as they do in the script. */
function readPlaces(places: readonly string[], translate: Translate): ReactNode {
  // The phrase is fetched with its placeholder still in it and cut there, since the names need an
  // element of their own and can't be filled in as plain text. "Read %1" gives "Read " and an
  // empty rest; a language that puts words after the names gets them from `after`.
  const [before, after] = translate('assistant.read', 'Read %1').split('%1')
  return (
    <>
      {before}
      <span className="tw:written">{places.join(', ')}</span>
      {after}
    </>
  )
}

/** What a step is at, or was when it had come to its end. */
function aboutStep(step: AiStep, isOver: boolean, translate: Translate): ReactNode {
  // Whatever comes back as undefined draws no line at all, neither a tick nor the loading dots.
  // The defaults let a step that has no places or comments yet be counted like an empty list.
  const { kind, places = [], progress, commentIds = [], edits } = step
  if (kind === 'read') {
    if (!isOver) return translate('assistant.reading', 'Reading...')
    return places.length > 0 ? readPlaces(places, translate) : translate('assistant.read-all', 'Read the whole text')
  }
  // A finished note needs no words, because its button, or the line about its deletion, already
  // tells of it.
  if (kind === 'note') return isOver ? undefined : translate('assistant.writing-note', 'Writing a note...')
  if (kind === 'comments') {
    if (!isOver) return translate('assistant.commenting', 'Writing comments...')
    // One comment has a phrase of its own for the singular. A step that ended without comments
    // takes the other one, with 0 as its number.
    return commentIds.length === 1
      ? translate('assistant.one-comment', 'Wrote 1 comment beside the text')
      : translate('assistant.comments', 'Wrote %1 comments beside the text', [commentIds.length])
  }
  if (kind === 'edits') {
    // The result counts before the end of the step does: once there are edits, their numbers are
    // shown even if the step still runs. With 3 of 40 paragraphs changed it reads "Edited 3 of 40
    // paragraphs in a branch copy". An ended step without edits found nothing to change, and only
    // a running one gets as far as the progress.
    if (edits)
      return translate('assistant.edited', 'Edited %1 of %2 paragraphs in a branch copy', [edits.edited, edits.of])
    if (isOver) return translate('assistant.nothing-to-improve', 'Nothing to improve here.')
    return progress
      ? translate('assistant.editing', 'Editing paragraph %1 of %2...', [progress.done, progress.of])
      : translate('assistant.thinking', 'Thinking...')
  }
  // Other kinds have nothing to say when they are over; their text, if there is any, speaks for
  // them.
  return isOver ? undefined : translate('assistant.thinking', 'Thinking...')
}

export const Step = view<{ step: AiStep; now: number }>('assistant/step', ({ step, now }, { translate }) => {
  const { kind, content, text, until, noteId, commentIds = [], edits } = step
  if (kind === 'request')
    return (
      <div className="tw:grid tw:gap-1 tw:pt-4">
        {content && <CommentText text={content} className="tw:text-sm" />}
        {step.quote && (
          <p className="tw:line-clamp-3 tw:border-l-2 tw:border-border tw:pl-2 tw:written tw:text-xs tw:text-muted-foreground">
            {step.quote}
          </p>
        )}
      </div>
    )
  // Whether a step runs depends on the time handed in as `now`, not on a clock read here, so
  // whoever draws the step has to pass a newer time for that to be judged again.
  const runs = isRunning(step, now)
  // A step with an end has finished or failed. One that has no end and yet doesn't run any more
  // was broken off, and nothing else will report it.
  const wasLost = until === undefined && !runs
  // An interruption goes before an error that the step carries. The step's own error is the
  // wording to fall back on for its translation.
  const error = wasLost
    ? translate('assistant.interrupted', 'This was interrupted. Please ask again.')
    : step.error && translate('server.refused', step.error)
  // An error takes away both the tick and the dots, so that a failed step never looks finished or
  // busy. Text, notes, comments and edits that arrived before it are still drawn, with the warning
  // below them. The dots also give way as soon as there is some text, though the step may go on.
  const about = error ? undefined : aboutStep(step, !runs, translate)
  return (
    <>
      {about && !runs && <Line icon="phosphor/check">{about}</Line>}
      {text && <Answer text={text} />}
      {noteId && <Note noteId={noteId} />}
      {commentIds.map((commentId) => (
        <Remark key={commentId} commentId={commentId} />
      ))}
      {edits && <Copy edits={edits} />}
      {about && runs && !text && (
        <p className="tw:flex tw:items-center tw:gap-2 tw:text-xs tw:text-muted-foreground">
          <LoadingDots size={12} />
          {about}
        </p>
      )}
      {error && <Line icon="phosphor/warning">{error}</Line>}
    </>
  )
})
