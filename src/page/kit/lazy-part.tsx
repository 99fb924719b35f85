/*
 * What has to be there from the start: the text, what stands beside it in `AfterText`, and whatever takes the letters that
 * follow a shortcut, such as a beat, a note, a question or the palette. All else comes later, dialogs, panels and
 * settings by `lazyPart`, menus and popovers by `floating.ts`: when the text is on screen and the page is quiet, one
 * after the other, or at once when somebody opens it. On a slow line nothing travels before the text.
 *
 * Where a part doesn't come, its place says so and writing goes on; a second function is for parts that nobody would
 * miss. Pages that were open before a new build find their parts for another week. Where a handler brings up something to
 * write in that may come late, it returns the effect `awaitText`: no key changes another text meanwhile, and the new one
 * gets what was typed.
 */

import { type ComponentType, type FunctionComponent, use, useEffect, useLayoutEffect, useState } from 'react'
import { logger, type Subscribe, screenThere, view, whenQuiet } from '#page/core'
import { UiRetry } from './small/retry'

const log = logger('parts')

/** One after the other, so that whoever opens something doesn't wait behind all that nobody asked for. */
let coming: Promise<unknown> = Promise.resolve()

/** Asks again for each part that is missing where it is drawn. Whoever wants one of them back gets all. */
const missing = new Set<() => void>()

interface MissingPartProps {
  isWanted: (subscribe: Subscribe) => boolean
  /** Keeps the part from being asked for with every drawing. */
  onShown: () => void
  retry: () => void
}

/** Stands for a part that didn't come: the line is cut, or the server has a newer page. */
const MissingPart = view<MissingPartProps>('kit/missing-part', (props, { subscribe, translate }) => {
  const { isWanted, onShown, retry } = props
  const wanted = isWanted(subscribe)
  const [wasWanted] = useState(wanted)
  useLayoutEffect(() => {
    onShown()
    missing.add(retry)
    return () => void missing.delete(retry)
  }, [])
  useEffect(() => {
    if (wanted && !wasWanted) retry()
  }, [wanted])
  if (!wanted) return null
  const retryAll = () => {
    for (const again of missing) again()
  }
  const text = translate('wing.missing', 'This could not be loaded. Your work is not affected.')
  return <UiRetry text={text} onRetry={retryAll} />
})

type Load<P> = () => Promise<ComponentType<P>>

/**
 * A component that nobody needs before the first word is typed. It comes when the page is quiet, or as soon as it is
 * drawn; whoever draws it keeps its place with `Suspense`. Dialogs and pages of the settings have that around them.
 * Once it is there, it is drawn at once: what is typed right after the key that opens it must find its field.
 *
 * Where it doesn't come, its place says so. `isWanted`: whether anybody would miss it there.
 */
export const lazyPart = <P extends object = object>(
  load: Load<P>,
  isWanted: MissingPartProps['isWanted'] = () => true,
): FunctionComponent<P> => part(load, isWanted, true)

/** One that most people never open: it comes when it is drawn, and not before. */
export const wingPart = <P extends object = object>(load: Load<P>): FunctionComponent<P> =>
  part(load, () => true, false)

function part<P extends object>(
  load: Load<P>,
  isWanted: MissingPartProps['isWanted'],
  comesByItself: boolean,
): FunctionComponent<P> {
  let Arrived: ComponentType<P> | undefined
  const arrive = async () => {
    Arrived = await load()
  }
  if (comesByItself)
    whenQuiet(() => {
      // What doesn't come now is asked for again when it is drawn.
      coming = coming
        .then(screenThere)
        .then(arrive)
        .catch(() => undefined)
    })
  let asked: Promise<void> | undefined
  const ask = () => {
    const own = arrive().catch((error: unknown) => {
      log.warn('a part did not come', error)
      // Browsers speak of modules when the line is at fault; all else is the part's own.
      if (!/module|preload/i.test(String(error))) reportError(error)
      // By then its place says so, or nobody waits there any more.
      setTimeout(() => asked === own && forget(), 1000)
    })
    return own
  }
  const forget = () => {
    asked = undefined
  }
  return (props: P) => {
    const [isMissing, setMissing] = useState(false)
    if (!Arrived && !isMissing) use((asked ??= ask()))
    if (Arrived) return <Arrived {...props} />
    const retry = () => {
      forget()
      setMissing(false)
    }
    return <MissingPart isWanted={isWanted} onShown={() => setMissing(true)} retry={retry} />
  }
}

/** For overlays, which are always drawn: nothing stands there, and nothing is loaded for it, until it is wanted. */
export const shownWhen = (isWanted: (subscribe: Subscribe) => boolean, Part: ComponentType): FunctionComponent =>
  view('kit/shown-when', (_props, { subscribe }) => isWanted(subscribe) && <Part />)
