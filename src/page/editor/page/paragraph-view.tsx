import type { ComponentType } from 'react'
import { listKinds, mainOrder, type OrderPath } from '#domain/document'
import type { Id } from '#domain/ids'
import { paperWords } from '#domain/layout'
import { view } from '#page/core'
import { cn } from '#page/kit'
import { paragraphPointerHandlers } from '../caret/pointer'
import { textElementId } from '../caret/text-dom'
import { CompletionList } from './completion-list'
import { DeletedParagraphs } from './deleted-paragraphs'
import { DialogueNumber } from './dialogue-number'
import { ElementIcon } from './element-icon'
import { ElementPicker } from './element-picker'
import { LineHint } from './line-hint'
import { ListMarker } from './list-marker'
import { PageGap } from './page-gap'
import { ParagraphField } from './paragraph-field'
import { RemoteCarets } from './remote-carets'
import { SceneNumber } from './scene-number'
import { TextColumns } from './text-columns'
import { firstLine, kindClass, mirroredStyle, textStyle } from './text-style'

/** What a part of a paragraph that another feature draws learns about it. */
export interface ParagraphPartProps {
  paragraphId: Id
  orderPath: OrderPath
  readOnly?: boolean
  isStatic?: boolean
}

export interface MarginSign {
  /** Those at the right stand in a row behind the scene numbers; those at the left place themselves. */
  side: 'left' | 'right'
  /** Lower ones come first. */
  order: number
  view: ComponentType<ParagraphPartProps>
}

declare module '#page/core' {
  interface Registries {
    /** By kind: what stands above a paragraph's text and belongs to it. */
    paragraphHeads: Record<string, ComponentType<ParagraphPartProps>>
    /**
     * What stands beside the text of paragraphs: stars, badges, markers. Each is asked for every paragraph that is drawn,
     * so it reads what concerns this one alone.
     */
    marginSigns: Record<string, MarginSign>
  }
}

export interface ParagraphViewProps {
  paragraphId: Id
  orderPath?: OrderPath
  /** Drawn without interaction. */
  isStatic?: boolean
  readOnly?: boolean
  /** Its own place in lines, for a paragraph that is kept although it lies far from what is drawn. */
  top?: number
}

/** What stands over or beside a text without being part of it. */
const TextExtras = ({ paragraphId }: { paragraphId: Id }) => (
  <>
    <LineHint paragraphId={paragraphId} />
    <RemoteCarets paragraphId={paragraphId} />
    <CompletionList paragraphId={paragraphId} />
  </>
)

const Margins = view<ParagraphPartProps>('editor/margins', (props, { system }) => {
  const signs = Object.entries(system.registry('marginSigns'))
  const at = (side: MarginSign['side']) =>
    signs.flatMap(([name, { side: own, view: Sign }]) => (own === side ? <Sign key={name} {...props} /> : []))
  return (
    <>
      {at('left')}
      <div className="paragraph-margin">{at('right')}</div>
    </>
  )
})

const alignClass = { left: 'tl', center: 'tc', right: 'tr' } as const

/** One paragraph on the sheet, with the end of the page before it where it begins a page. */
export const ParagraphView = view<ParagraphViewProps>('editor/paragraph-view', (props, context) => {
  const { paragraphId, orderPath = mainOrder, isStatic, readOnly, top } = props
  const { subscribe, system } = context
  const kind = subscribe('paragraph-kind', paragraphId)
  if (!kind) return null
  const format = subscribe('paragraph-format', paragraphId)
  const { gap, space, below } = subscribe('paragraph-box', paragraphId)
  const takesUpAgain = format.autoContd && subscribe('paragraph-analysis', paragraphId)?.continuing
  const pageBreak = gap > 0 ? subscribe('paragraph-analysis', paragraphId)?.pageBreaks?.[0] : undefined
  const Head = system.registry('paragraphHeads')[kind]
  const isMirrored = subscribe('from-the-right?', paragraphId)
  const style = isMirrored ? mirroredStyle(format) : textStyle(format)
  return (
    <div
      id={`p${paragraphId}`}
      className={cn(
        'paragraph',
        kindClass(kind),
        kind === 'scene' && 'page-section-scene',
        isMirrored && 'from-the-right',
        alignClass[format.align ?? 'left'],
      )}
      style={top === undefined ? undefined : { position: 'absolute', top: `calc(${top} * var(--line))` }}
      {...(!isStatic && paragraphPointerHandlers(context, { paragraphId, orderPath }))}
    >
      {pageBreak && <PageGap pageBreak={pageBreak} />}
      {space > 0 && <div className="paragraph-space" style={{ height: `calc(${space} * var(--line))` }} />}
      <div className="paragraph-row" style={firstLine(format)}>
        {Head && <Head {...{ paragraphId, orderPath, readOnly, isStatic }} />}
        {!isStatic && <ElementIcon paragraphId={paragraphId} orderPath={orderPath} />}
        {(kind === 'scene' || subscribe('assigned-scene-number', paragraphId)) && <SceneNumber sceneId={paragraphId} />}
        {listKinds.has(kind) && (
          <ListMarker {...{ paragraphId, orderPath, readOnly: isStatic || readOnly, isMirrored }} />
        )}
        {kind === 'dual' || format.twoColumn ? (
          <TextColumns {...{ paragraphId, orderPath, isStatic, readOnly }} />
        ) : (
          <div
            id={textElementId(paragraphId)}
            className={cn('paragraph-text', takesUpAgain && 'taken-up-again')}
            style={takesUpAgain ? { ...style, ['--contd' as string]: `" ${paperWords.contd}"` } : style}
          >
            {kind === 'character' && <DialogueNumber paragraphId={paragraphId} readOnly={isStatic || readOnly} />}
            <ParagraphField {...{ paragraphId, orderPath, isStatic, readOnly }} />
            {!isStatic && <TextExtras paragraphId={paragraphId} />}
          </div>
        )}
        {!isStatic && <Margins {...{ paragraphId, orderPath, readOnly }} />}
        {!isStatic && <ElementPicker paragraphId={paragraphId} />}
      </div>
      {below > 0 && <div className="paragraph-space" style={{ height: `calc(${below} * var(--line))` }} />}
      {!isStatic && <DeletedParagraphs behind={paragraphId} />}
    </div>
  )
})
