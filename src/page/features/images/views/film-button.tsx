import { filmRun, isUnderWay } from '#domain/assistant'
import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import { UiKitButton, useClock } from '#page/kit'

/** What stands in a note can move. While that is on its way, everybody there sees it. */
export const FilmButton = view<{ paragraphId: Id; noteId: Id }>('images/film-button', (props, context) => {
  const { paragraphId, noteId } = props
  const { subscribe, translate } = context
  const now = useClock(60_000)
  const isDescribed = Boolean(subscribe('paragraph-text', paragraphId)?.text.trim())
  const run = subscribe('ai-run', filmRun(paragraphId))
  const isComing = subscribe('ai-asked')?.[filmRun(paragraphId)] === true || (run !== undefined && isUnderWay(run, now))
  return (
    <UiKitButton
      variant="quiet"
      size="sm"
      icon="phosphor/video-camera"
      tooltip={
        isDescribed
          ? translate('image.video', 'Generate video')
          : translate('image.describe', 'Add a description to generate a video')
      }
      disabled={!isDescribed || isComing}
      loading={isComing}
      event={event('generate-video', { paragraphId, noteId })}
    />
  )
})
