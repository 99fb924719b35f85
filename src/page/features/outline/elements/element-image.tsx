import { view } from '#page/core'
import { cn, colorValue, Picture, scriptImageUrl, useTooltip } from '#page/kit'
import type { StoryElement } from './state'

/** The picture of somebody or something in the story; without one a tile in its colour with its first letter. */
export const StoryElementImage = view<{ element: StoryElement; square?: boolean; className?: string }>(
  'outline/story-element-image',
  ({ element, square = false, className }, { subscribe, env }) => {
    const { name, color = 'gray' } = element
    const scriptId = subscribe(element.ofSeries ? 'bible-script-id' : 'current-script-id')
    const imageKey = element.imageKey ?? element.images?.find(Boolean)
    const shape = cn('tw:size-full tw:object-cover', square ? 'tw:rounded-md' : 'tw:rounded-full')
    const tip = useTooltip(name)
    return (
      <span className={cn('tw:inline-block tw:shrink-0', className)} {...tip}>
        {imageKey && scriptId ? (
          <Picture
            src={scriptImageUrl(env.clientConfig?.filesUrl, scriptId, imageKey)}
            alt=""
            className={shape}
            style={{ background: colorValue(color, 20) }}
          />
        ) : (
          <span
            aria-hidden
            className={cn(shape, 'tw:grid tw:place-items-center tw:text-xs tw:font-medium tw:text-white tw:uppercase')}
            style={{ background: colorValue(color, 70) }}
          >
            {Array.from(name)[0]}
          </span>
        )}
      </span>
    )
  },
)
