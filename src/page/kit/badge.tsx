import { view } from '#page/core'

/** Says that something is new and may still change. */
export const BetaBadge = view('editor.components.ui.badge/beta', (_props, { translate }) => (
  <span className="tw:shrink-0 tw:rounded-sm tw:bg-primary-wash tw:px-1 tw:text-xs tw:font-medium tw:text-primary-text">
    {translate('badge.beta', 'Beta')}
  </span>
))
