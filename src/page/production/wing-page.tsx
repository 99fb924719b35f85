import { type ComponentType, useEffect } from 'react'
import { event, view } from '#page/core'
import { wingPart } from '#page/kit'

/** What other rooms show of the wing, such as a page of the settings: it reads values that come with the whole of it. */
export function wingPage(load: () => Promise<ComponentType>): ComponentType {
  const Page = wingPart(load)
  return view('production/wing-page', (_props, { system, dispatch }) => {
    const isHere = system.registry('events')['open-schedule'] !== undefined
    useEffect(() => {
      if (!isHere) dispatch(event('open-schedule'))
    }, [isHere])
    return isHere && <Page />
  })
}
