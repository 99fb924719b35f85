/*
 * Puts the gallery together from its sections, as the address asks for. The query is read while
 * drawing, the chosen sections are laid out in one page, and that page stands either by itself or
 * within a modal. The dark mode comes from the system instead, and is written to the body as
 * classes.
 */
import { Fragment, useLayoutEffect } from 'react'
import { view } from '#page/core'
import { ModalHost } from '../modal/modal-host'
import { Buttons } from './sections/buttons'
import { Callouts } from './sections/callouts'
import { Colors } from './sections/colors'
import { Data } from './sections/data'
import { Dialogs } from './sections/dialogs'
import { Dragging } from './sections/dragging'
import { Fields } from './sections/fields'
import { Icons } from './sections/icons'
import { Menus } from './sections/menus'
import { Parts } from './sections/parts'
import { People } from './sections/people'
import { Picking } from './sections/picking'
import { Toggles } from './sections/toggles'

/**
 * The order here is the order on the page, and the keys are what `only` is compared with, letter
 * for letter. A name that isn't here leaves just the hidden heading.
 */
const sections = {
  buttons: Buttons,
  fields: Fields,
  menus: Menus,
  toggles: Toggles,
  parts: Parts,
  picking: Picking,
  people: People,
  callouts: Callouts,
  data: Data,
  dragging: Dragging,
  dialogs: Dialogs,
  icons: Icons,
  colors: Colors,
}

/**
 * Every widget in all its states. `?only=fields` shows one part; `?dialog=yes` shows it in a dialog;
 * `?theme=night`, `?edition=quorvel` and `?language=fr` change the rest.
 */
export const Gallery = view('kit/gallery', (_props, { subscribe, system }) => {
  const dark = subscribe('dark-mode?')
  useLayoutEffect(() => {
    document.body.classList.toggle('dark-mode', dark)
    document.body.classList.toggle('tw:dark', dark)
  }, [dark])
  const query = new URLSearchParams(location.search)
  // `null` when the parameter is missing, which shows everything; a bare `?only=` gives an empty
  // string and matches no section.
  const only = query.get('only')
  const shown = (
    <main className="tw:h-full tw:w-full tw:overflow-y-auto tw:p-8">
      <div className="tw:mx-auto tw:flex tw:max-w-240 tw:flex-col tw:gap-12 tw:rounded-xl tw:bg-page tw:p-8 tw:shadow-page">
        <h1 className="tw:sr-only">Everything that screens are made of</h1>
        {Object.entries(sections)
          .filter(([name]) => only === null || only === name)
          .map(([name, Part]) => (
            <Part key={name} />
          ))}
      </div>
    </main>
  )
  // Overlays are drawn after either branch, so they are there with and without the dialog. Only
  // the presence of `dialog` counts: `?dialog=no` opens it as well.
  return (
    <>
      {query.has('dialog') ? (
        <ModalHost open aria-label="Gallery">
          {shown}
        </ModalHost>
      ) : (
        shown
      )}
      {Object.entries(system.registry('overlays')).map(([name, Overlay]) => (
        <Fragment key={name}>
          <Overlay />
        </Fragment>
      ))}
    </>
  )
})
