/*
 * Puts a small button beside a paragraph that has alternates, which opens the panel on their tab.
 * The outer view does the counting, and the button with its tooltip exists only when there is
 * something to count.
 */
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import type { ParagraphPartProps } from '#page/editor'
import { UiIcon, useTooltip } from '#page/kit'
import './sign.css'

/**
 * Mouse down is kept from the surroundings, and the button stays out of the Tab order.
 */
const Sign = view<{ paragraphId: Id; count: number }>('alternates/sign', (props, { dispatch, translate }) => {
  const { paragraphId, count } = props
  const label = `${translate('alternates.alts', 'Alts')}: ${count}`
  return (
    <button
      type="button"
      tabIndex={-1}
      aria-label={label}
      className="alternates-sign no-sel"
      {...useTooltip({ label, side: 'top' })}
      onMouseDown={(event) => event.stopPropagation()}
      onClick={() => dispatch(event('show-paragraph-history', { paragraphId, tab: 'alts' }))}
    >
      <UiIcon icon="phosphor/cards" size={14} />
    </button>
  )
})

/** Beside a paragraph that has other wordings, whoever kept them. */
export const AlternatesSign = view<ParagraphPartProps>(
  'alternates/alternates-sign',
  ({ paragraphId }, { subscribe }) => {
    // An absent list counts as 0, and the comparison then yields false, which React draws as
    // nothing; a bare 0 would appear as text.
    const count = subscribe('paragraph-alternates', paragraphId)?.length ?? 0
    return count > 0 && <Sign paragraphId={paragraphId} count={count} />
  },
)
