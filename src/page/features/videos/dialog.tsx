/*
 * Plays one film in a dialog, with its captions written below the picture. The film is fetched
 * whole into a blob URL, which the effect owns and releases when the film changes, on a retry or
 * on closing. Once the metadata is there, playback is set to the starting time and the caption
 * track is listened to. Progress and the end are reported as events.
 */
import { type SyntheticEvent, useEffect, useState } from 'react'
import { event, view } from '#page/core'
import { LoadingDots, modalTitleId, UiClosableTitle, UiDialogContent, UiRetry } from '#page/kit'
import { filmId } from './films'
import type { FilmShown } from './types'

/** The whole of it, so that one can go back and forth whatever the server can do. */
async function load(id: string): Promise<string> {
  const response = await fetch(`/films/${id}.webm`)
  // Fetch does not reject on a 404, so the status must be checked for the retry to appear.
  if (!response.ok) throw new Error(`The film ${id} is missing`)
  return URL.createObjectURL(await response.blob())
}

/** What is done stands below the picture, where it hides nothing; over it only where the picture has the whole screen. */
const showWords = (track: TextTrack) => {
  // A hidden track still fires cuechange and keeps its active cues, which a disabled one would
  // not; the words below depend on that.
  track.mode = document.fullscreenElement ? 'showing' : 'hidden'
}

/**
 * Cues that overlap are joined by a space. Between cues the result is empty and clears the line.
 */
const wordsOf = (track: TextTrack): string =>
  Array.from(track.activeCues ?? [], (cue) => (cue as VTTCue).text).join(' ')

export const FilmDialog = view<{ info: FilmShown }>('videos/film-dialog', ({ info }, context) => {
  const { appId, dispatch, translate } = context
  const id = filmId(info.key, appId)
  // Undefined while loading, 'missing' after a failure, otherwise the blob URL.
  const [source, setSource] = useState<string | 'missing'>()
  // Only there to run the effect again: a retry keeps the same id, so the count has to change.
  const [tries, setTries] = useState(0)
  const [words, setWords] = useState('')
  useEffect(() => {
    let url: string | undefined
    let isOver = false
    load(id).then(
      (loaded) => {
        url = loaded
        // The dialog may have closed during loading. The cleanup had no URL to release then, so it
        // is released here.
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
  const language = document.documentElement.lang
  const goOn = ({ currentTarget }: SyntheticEvent<HTMLVideoElement>) => {
    currentTarget.currentTime = info.from ?? 0
    const [track] = currentTarget.textTracks
    if (!track) return
    showWords(track)
    currentTarget.addEventListener('fullscreenchange', () => showWords(track))
    track.addEventListener('cuechange', () => setWords(wordsOf(track)))
  }
  return (
    <UiDialogContent
      header={<UiClosableTitle title={info.title} />}
      aria-labelledby={modalTitleId}
      className="tw:max-w-[90vw]"
      bodyClassName="tw:p-0"
    >
      <div className="tw:grid tw:aspect-[8/5] tw:place-items-center">
        {source === undefined && <LoadingDots />}
        {source === 'missing' ? (
          <UiRetry
            text={translate('videos.missing', 'This film could not be loaded.')}
            onRetry={() => {
              // Back to undefined, so that the dots replace the message while the next try runs.
              setSource(undefined)
              setTries(tries + 1)
            }}
          />
        ) : (
          source && (
            <video
              src={source}
              controls
              autoPlay
              className="tw:size-full"
              onLoadedMetadata={goOn}
              onTimeUpdate={({ currentTarget }) =>
                dispatch(event('videos/reached', { time: currentTarget.currentTime }))
              }
              onEnded={() => dispatch(event('videos/ended'))}
            >
              <track kind="captions" src={`/films/${id}.${language}.vtt`} srcLang={language} />
            </video>
          )
        )}
      </div>
      <p role="status" className="tw:grid tw:min-h-16 tw:place-items-center tw:px-6 tw:py-3 tw:text-center">
        {words}
      </p>
    </UiDialogContent>
  )
})
