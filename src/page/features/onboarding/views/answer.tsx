/*
 * Shared pieces of an answer row, put together by the question and start steps. The row element
 * comes from the caller, which gives it `answerLook`.
 */
import { type IconId, UiIcon } from '#page/kit'

/** One of a few answers, each a row of its own. */
export const answerLook =
  'tw:flex tw:w-full tw:items-center tw:gap-4 tw:rounded-md tw:px-4 tw:py-3 tw:text-left tw:inset-ring tw:inset-ring-dark-ui-off'

/**
 * Returns a fragment, so icon and text become direct flex children of the caller's row; the text
 * takes the free width.
 */
export const AnswerWords = ({ icon, label, hint }: { icon: IconId; label: string; hint: string }) => (
  <>
    <UiIcon icon={icon} size={20} className="tw:shrink-0 tw:text-icon" />
    <span className="tw:min-w-0 tw:flex-1">
      <span className="tw:block tw:text-base tw:font-medium">{label}</span>
      <span className="tw:block tw:text-xs tw:text-faint-foreground">{hint}</span>
    </span>
  </>
)

export const Onwards = () => <UiIcon icon="phosphor/caret-right" className="tw:shrink-0 tw:text-icon" />
