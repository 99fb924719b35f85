import { event, view } from '#page/core'
import type { ParagraphPartProps } from '#page/editor'
import { cn, UiIcon } from '#page/kit'

/** Which shots show a line, and how far the open one reaches. */
export const ShotSigns = view<ParagraphPartProps>('production/shot-signs', ({ paragraphId }, context) => {
  const { subscribe, dispatch, translate } = context
  if (!subscribe('shot-list-mode?') || subscribe('paragraph-kind', paragraphId) === 'scene') return null
  const sign = subscribe('shot-signs')[paragraphId]
  if (!sign) return null
  const numbers = sign.numbers.join(', ')
  return (
    <>
      {sign.isOpen && (
        <i className="tw:absolute tw:top-0 tw:-bottom-(--line) tw:left-[calc(61*var(--cell))] tw:w-0.5 tw:bg-mark" />
      )}
      <button
        type="button"
        aria-label={translate('shots.numbers', 'Shots: %1', [numbers])}
        className={cn(
          'tw:absolute tw:-top-0.5 tw:left-[calc(62*var(--cell))] tw:flex tw:h-5 tw:items-center tw:gap-1 tw:font-ui tw:text-xs tw:font-medium tw:whitespace-nowrap tw:text-icon tw:select-none',
          sign.isOpen && 'tw:text-primary-text',
        )}
        onClick={() => dispatch(event('open-shot', { shotId: sign.firstId }))}
      >
        <UiIcon icon="phosphor/video-camera" />
        {numbers}
      </button>
    </>
  )
})
