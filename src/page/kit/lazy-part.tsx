import { type ComponentType, type FunctionComponent, lazy, useState } from 'react'
import { type Subscribe, view, whenQuiet } from '#page/core'

/** One after the other, so that whoever opens something doesn't wait behind all that nobody asked for. */
let coming: Promise<unknown> = Promise.resolve()

/**
 * A component that nobody needs before the first word is typed. It comes when the page is quiet, or as soon as it is
 * drawn; whoever draws it keeps its place with `Suspense`. Dialogs and pages of the settings have that around them.
 * Once it is there, it is drawn at once: what is typed right after the key that opens it must find its field.
 */
export function lazyPart<P extends object = object>(load: () => Promise<ComponentType<P>>): FunctionComponent<P> {
  let Arrived: ComponentType<P> | undefined
  const arrive = async () => {
    Arrived = await load()
    return Arrived
  }
  whenQuiet(() => {
    // What doesn't come now is asked for again when it is drawn.
    coming = coming.then(arrive).catch(() => undefined)
  })
  const attempt = () =>
    lazy(async () => {
      try {
        return { default: await arrive() }
      } catch (error) {
        // A failure would be kept for ever: whoever draws it next asks anew.
        Awaited = attempt()
        throw error
      }
    }) as unknown as ComponentType<P>
  let Awaited = attempt()
  return (props: P) => {
    const [Part] = useState(() => Arrived ?? Awaited)
    return <Part {...props} />
  }
}

/** For overlays, which are always drawn: nothing stands there, and nothing is loaded for it, until it is wanted. */
export const shownWhen = (isWanted: (subscribe: Subscribe) => boolean, Part: ComponentType): FunctionComponent =>
  view('kit/shown-when', (_props, { subscribe }) => isWanted(subscribe) && <Part />)
