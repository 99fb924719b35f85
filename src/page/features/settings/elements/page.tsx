/*
 * Puts together the settings page of one element: a sheet with the element among its neighbours,
 * then the rows that change it. Both halves ask 'settings-element' for the kind instead of passing
 * it on. Dragging the ruler goes through `changeElement`, and the sheet follows from the format it
 * reads.
 */
import { view } from '#page/core'
import { MarginRuler, textEdges } from '#page/kit'
import { LiveText } from '../live-page/live-text'
import { passageWith } from '../live-page/passages'
import { LiveSheet, paperFormat, Stage } from '../live-page/sheet'
import { changeElement } from './change-element-format'
import { ElementRows } from './rows'
import { TimesOfDay } from './times-of-day'

/** The element among the others, as the script has them. */
const ElementStage = view('settings/element-stage', (_props, context) => {
  const { subscribe } = context
  const document = subscribe('document')
  const kind = subscribe('settings-element')
  const format = paperFormat(context)
  const { indent = 0, width = format.page.width } = format.elements[kind] ?? {}
  // Read from the document and not from `format`, so that a reset is offered only if the script
  // itself sets an indent or width.
  const own = document?.format?.elements?.[kind]
  const edges = { left: format.page.marginLeft + indent, width }
  return (
    <Stage>
      <LiveSheet {...edges} className="tw:rounded-t-sheet">
        <MarginRuler
          {...edges}
          className="tw:relative tw:z-1"
          {...textEdges({ indent, width }, (measures) => changeElement(context, kind, measures))}
          reset={
            (own?.indent !== undefined || own?.width !== undefined) &&
            (() => changeElement(context, kind, { indent: undefined, width: undefined }))
          }
        />
        <div className="live-lines" style={{ ['--lines' as string]: 14 }}>
          {document && <LiveText paragraphs={passageWith(document, kind)} format={format} kind={kind} />}
        </div>
      </LiveSheet>
    </Stage>
  )
})

/** How one element of the document looks, and which keys lead to it. */
export const ElementPage = view('settings/element-page', (_props, { subscribe }) => {
  // Also the `key` of the rows: another element mounts them afresh, so half-typed times or an open
  // question don't carry over.
  const kind = subscribe('settings-element')
  return (
    <>
      <ElementStage />
      <div key={kind} className="tw:pt-2">
        <ElementRows />
        {kind === 'scene' && <TimesOfDay />}
      </div>
    </>
  )
})
