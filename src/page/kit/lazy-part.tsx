import { type ComponentType, type FunctionComponent, lazy } from 'react'
import { whenQuiet } from '#page/core'

/**
 * A component that nobody needs before the first word is typed. It comes when the page is quiet, or as soon as it is
 * drawn; whoever draws it keeps its place with `Suspense`. Dialogs and pages of the settings have that around them.
 */
export function lazyPart<P extends object = object>(load: () => Promise<ComponentType<P>>): FunctionComponent<P> {
  // What doesn't come now is asked for again when it is drawn.
  whenQuiet(() => void load().catch(() => undefined))
  const attempt = () =>
    lazy(async () => {
      try {
        return { default: await load() }
      } catch (error) {
        // A failure would be kept for ever: whoever draws it next asks anew.
        Part = attempt()
        throw error
      }
    }) as unknown as ComponentType<P>
  let Part = attempt()
  return (props: P) => <Part {...props} />
}
