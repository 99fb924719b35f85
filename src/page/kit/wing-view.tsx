import { type ComponentType, type FunctionComponent, Suspense, useEffect } from 'react'
import { type AppEvent, view } from '#page/core'
import { wingPart } from './lazy-part'

/**
 * What other rooms show of a wing, such as a page of the settings: it reads values, and has words, that come with the whole
 * of it. `door` leads in there, and does nothing else.
 */
export function wingView<P extends object = object>(
  door: AppEvent,
  load: () => Promise<ComponentType<P>>,
): FunctionComponent<P> {
  const Part = wingPart(load)
  return view<P>('kit/wing-view', (props, { system, dispatch }) => {
    const isHere = system.registry('events')[door[0]] !== undefined
    useEffect(() => {
      if (!isHere) dispatch(door)
    }, [isHere])
    // While it comes, what stands beside it stays, and keeps the keyboard.
    return (
      isHere && (
        <Suspense>
          <Part {...props} />
        </Suspense>
      )
    )
  })
}
