/*
 * Explains reviewing to somebody who has taken a review up, and keeps watermarked text off paper.
 * The intro is a modal of three numbered steps that keeps no state of its own: it is open while
 * the review-sheet state says so, and its ways out all dispatch close-review-intro. The print
 * block is separate and follows the current review, adding a print-only style that hides the whole
 * page while that review's info has a watermark.
 */
import type { ReactNode } from 'react'
import { event, view } from '#page/core'
import { ModalHost, UiDialogContent, UiShortcutKeys } from '#page/kit'

/** Shown once, when somebody has taken a review up. */
export const QuickIntro = view('reviews/quick-intro', (_props, { subscribe, dispatch, translate }) => {
  // The same id goes to the host's aria-labelledby and to the dialog content, so the visible title
  // also names the dialog for screen readers.
  const titleId = 'review-intro-title'
  // The numbers come from the array position, index + 1, so moving an entry renumbers the steps.
  // The list is fixed, which is why the index can serve as key.
  const steps: ReactNode[] = [
    <>
      <b>{translate('reviews.intro-select', 'Select text')}</b>{' '}
      {translate('reviews.intro-comment', 'to leave a comment – it won’t be published to the owner of the script yet')}
    </>,
    <>
      {translate('reviews.intro-edit', 'Leave comments, edit them, or even delete them as necessary')}
      <br />
      {translate('reviews.intro-general', 'To leave general remarks,')}{' '}
      <span data-tells-keys>
        {translate('reviews.intro-hit', 'hit')} <UiShortcutKeys shortcut={{ mod: true, key: 'm' }} />{' '}
        {translate('reviews.intro-or', 'or')}{' '}
      </span>
      {translate('reviews.intro-icon', 'click the comment icon in the upper-right corner.')}
    </>,
    <>
      {translate('reviews.intro-done', 'Once you’re done,')}{' '}
      <b>{translate('reviews.intro-click', 'click the icon in the upper-right corner')}</b>{' '}
      {translate(
        'reviews.intro-conclude',
        'and conclude your review – now your comments will be published to the owner of the script',
      )}
    </>,
  ]
  // Only an introOpen of exactly true opens the modal, so an unset value counts as closed.
  return (
    <ModalHost
      open={subscribe('review-sheet').introOpen === true}
      closeEvent={event('close-review-intro')}
      aria-labelledby={titleId}
    >
      <UiDialogContent
        titleId={titleId}
        title={translate('reviews.intro', 'Quick intro')}
        buttons={[{ label: translate('reviews.ok', 'OK'), event: event('close-review-intro') }]}
        onClick={() => dispatch(event('close-review-intro'))}
      >
        <ol className="tw:flex tw:flex-col tw:gap-3">
          {steps.map((step, index) => (
            <li key={index} className="tw:flex tw:gap-4 tw:text-muted-foreground">
              <span className="tw:w-3">{index + 1}</span>
              <span className="tw:flex-1 tw:[&_b]:font-medium tw:[&_b]:text-foreground">{step}</span>
            </li>
          ))}
        </ol>
      </UiDialogContent>
    </ModalHost>
  )
})

/** A text with a watermark isn't given out on paper. */
export const PrintBlock = view('reviews/print-block', (_props, { subscribe }) =>
  subscribe('current-review')?.info.watermark ? (
    <style>{'@media print { html, body { display: none !important } }'}</style>
  ) : null,
)
