import { type Translate, view } from '#page/core'
import { LedgerHint } from '#page/kit'

const hint = (translate: Translate) => translate('drafts.no-script', "This draft doesn't have access to the script")

/** In place of the sheet, in a copy that was made without the script. */
export const NoScript = view('drafts/no-script', (_props, { translate }) => (
  <div className="tw:flex tw:h-full tw:flex-col tw:items-center tw:justify-center tw:gap-4 tw:px-6 tw:text-center">
    <p className="tw:font-semibold">{hint(translate)}</p>
  </div>
))

/** In place of its headings. */
export const NoContents = view('drafts/no-contents', (_props, { translate }) => (
  <LedgerHint>{hint(translate)}</LedgerHint>
))
