/*
 * Draws a frame with moving dots, a title, a list of steps and a line of progress. Title and steps
 * come with the modal, while the line below them is read from the state, so it can change without
 * the modal being opened anew.
 */
import { type Modals, view } from '#page/core'
import { cn } from '../class-names'
import { UiIcon } from '../icon/icon'
import { LoadingDots } from '../loading'
import { dialogFrame } from '../modal/dialog-content'
import { modalTitleId } from '../modal/modal-registry'

/** Work that everything has to wait for. */
export const SpinnerDialog = view<{ info: Modals['spinner'] }>('kit/spinner-dialog', ({ info }, context) => {
  // The line is drawn without a message too, and its least height keeps the dialog from jumping
  // when one arrives.
  const message = context.subscribe('ui-value', 'loader-message') as string | undefined
  // Each step's text is also its key, so no two steps may read the same.
  const { title, steps = [] } = info
  return (
    <div className={cn(dialogFrame, 'tw:max-w-96 tw:flex-row tw:gap-4 tw:p-6')} aria-busy>
      <LoadingDots size={20} className="tw:mt-0.5 tw:text-mark" />
      <div className="tw:flex tw:min-w-0 tw:flex-col tw:gap-1">
        <h2 id={modalTitleId} className="tw:text-lg tw:font-semibold">
          {title}
        </h2>
        <ul className="tw:text-muted-foreground">
          {steps.map((step) => (
            <li key={step} className="tw:flex tw:items-center tw:gap-2">
              <UiIcon icon="phosphor/dot" />
              {step}
            </li>
          ))}
        </ul>
        <p role="status" className="tw:min-h-5 tw:text-muted-foreground tw:tabular-nums">
          {message}
        </p>
      </div>
    </div>
  )
})
