import { useEffect, useState } from 'react'
import { event, view } from '#page/core'
import { LoadingDots, modalTitleId, UiClosableTitle, UiDialogContent, UiRetry } from '#page/kit'
import { filmOf } from './films'
import type { FilmKey } from './types'

/** The whole of it, so that one can go back and forth whatever the server can do. */
async function load(id: string): Promise<string> {
  const response = await fetch(`/films/${id}.webm`)
  if (!response.ok) throw new Error(`The film ${id} is missing`)
  return URL.createObjectURL(await response.blob())
}

export const FilmDialog = view<{ info: { key: FilmKey } }>('videos/film-dialog', ({ info }, context) => {
  const { dispatch, translate } = context
  const { id, title } = filmOf(info.key, translate)
  const [source, setSource] = useState<string | 'missing'>()
  const [tries, setTries] = useState(0)
  useEffect(() => {
    let url: string | undefined
    let isOver = false
    load(id).then(
      (loaded) => {
        url = loaded
        if (isOver) URL.revokeObjectURL(loaded)
        else setSource(loaded)
      },
      () => setSource('missing'),
    )
    return () => {
      isOver = true
      if (url) URL.revokeObjectURL(url)
    }
  }, [id, tries])
  return (
    <UiDialogContent
      header={<UiClosableTitle title={title} />}
      aria-labelledby={modalTitleId}
      className="tw:max-w-[90vw]"
      bodyClassName="tw:grid tw:aspect-[8/5] tw:place-items-center tw:p-0"
    >
      {source === undefined && <LoadingDots />}
      {source === 'missing' ? (
        <UiRetry
          text={translate('videos.missing', 'This film could not be loaded.')}
          onRetry={() => {
            setSource(undefined)
            setTries(tries + 1)
          }}
        />
      ) : (
        source && (
          // biome-ignore lint/a11y/useMediaCaption: nobody speaks in it
          <video
            src={source}
            controls
            autoPlay
            className="tw:size-full"
            onEnded={() => dispatch(event('videos/ended'))}
          />
        )
      )}
    </UiDialogContent>
  )
})
