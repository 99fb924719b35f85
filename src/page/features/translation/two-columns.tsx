/*
 * Lays the script out in two columns, the text as it stands on the left and a field for its
 * translation on the right. TwoColumns cuts the order into scenes, each Scene draws its pairs once
 * it is seen or sought, and each Pair skips paragraphs without text. The keys in a field lead to
 * the next or previous text in script order. When the view goes away, the caret and the scroll
 * position are handed back to the sheet.
 */
import { type CSSProperties, useEffect, useRef } from 'react'
import {
  type ElementFormat,
  type ElementKind,
  hasColumns,
  listKinds,
  mainOrder,
  type Paragraph,
  textsOf,
  wholePlainText,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { translationField, translationState } from '#domain/translation'
import { event, type ViewContext, view } from '#page/core'
import { atOnce, BlockFieldContainer, InlineFieldContainer, ListMarker, StaticText, textStyle } from '#page/editor'
import { cn, useSeen } from '#page/kit'
import { ScriptText } from '../workspace'

/** About the height of a paragraph, for scenes that nobody has seen yet. */
const paragraphHeight = 40

interface PairProps {
  paragraphId: Id
  languageId: Id
}

/**
 * Text of spaces alone counts as none. Pair and neighbour both ask this, so the focus is not sent
 * to a paragraph that shows no field.
 */
const says = (paragraph: Paragraph | undefined) => paragraph !== undefined && wholePlainText(paragraph).trim() !== ''

/** The next text to translate, or the one before. */
function neighbour({ system }: ViewContext, paragraphId: Id, step: 1 | -1): Id | undefined {
  // Read once through system and not subscribed to, because this runs on a key press and not while
  // drawing.
  const ids = system.read('order-ids') ?? []
  const hasText = (id: Id) => says(system.db.document?.paragraphs[id])
  // Stepping past either end reads undefined and stops the loop. With texts a, blank, c, a step of
  // 1 from a skips the blank and gives c.
  for (let index = ids.indexOf(paragraphId) + step; ids[index] !== undefined; index += step)
    if (hasText(ids[index]!)) return ids[index]
  return undefined
}

/**
 * Shares of the column's width, which stand in for the sheet's margins that halfStyle takes away.
 */
const indents: Readonly<Partial<Record<ElementKind, string>>> = {
  character: 'tw:pl-[18%] tw:uppercase',
  parens: 'tw:pl-[14%]',
  dialogue: 'tw:px-[9%]',
  scene: 'tw:uppercase',
}

/** As on the sheet, but for the width: a column has half of it. */
function halfStyle(format: ElementFormat, isItem: boolean): CSSProperties {
  // The sheet's width would not fit half the room, so it is dropped. The left margin goes as well,
  // except for list items, where it becomes padding so that the marker has space.
  const { width: _width, marginLeft, ...style } = textStyle(format)
  return isItem ? { ...style, paddingLeft: marginLeft } : style
}

const Pair = view<PairProps>('translation/pair', ({ paragraphId, languageId }, context) => {
  const { subscribe, translate } = context
  const paragraph = subscribe('paragraph-by-id', paragraphId)
  if (!paragraph || !says(paragraph)) return null
  const field = translationField(languageId)
  // Moves the focus to the neighbouring text in the same language and tells whether there was one.
  // At the last text, goTo(1) gives false and the focus stays.
  const goTo = (step: 1 | -1) => {
    const next = neighbour(context, paragraphId, step)
    if (next) atOnce(context, event('focus-paragraph', { paragraphId: next, field }))
    return next !== undefined
  }
  const isItem = listKinds.has(paragraph.kind)
  // Both columns share this look, so that original and translation stand alike line by line.
  const look = {
    className: cn('tw:relative tw:min-w-0', indents[paragraph.kind]),
    style: halfStyle(subscribe('paragraph-format', paragraphId), isItem),
  }
  // Drawn in both columns from the same paragraph, hence read-only.
  const marker = isItem && <ListMarker paragraphId={paragraphId} orderPath={mainOrder} readOnly />
  // Paragraphs with columns need the block container; the others make do with the inline one.
  const Translated = hasColumns(paragraph) ? BlockFieldContainer : InlineFieldContainer
  const isOutdated = translationState(paragraph, languageId) === 'outdated'
  return (
    <div className="tw:grid tw:grid-cols-2 tw:gap-8 tw:py-1.5">
      <div {...look}>
        {marker}
        {textsOf(paragraph).map((content, index) => (
          <div key={index}>
            <StaticText content={content} />
          </div>
        ))}
      </div>
      <div {...look}>
        {marker}
        <Translated
          paragraphId={paragraphId}
          field={field}
          readOnly={!subscribe('can-edit-topic?')}
          placeholder={translate('translation.write', 'Translation')}
          keys={(name) => {
            // Enter goes on to the next text and does not split, as original and translation must
            // stay paired. Other keys come out as false below.
            if (name === 'Enter' || name === 'Tab') return goTo(1)
            return name === 'S-Tab' && goTo(-1)
          }}
        />
        {isOutdated && (
          <p className="tw:font-ui tw:text-xs tw:normal-case tw:text-warn">
            {translate('translation.outdated', 'The original has changed since.')}
          </p>
        )}
      </div>
    </div>
  )
})

interface SceneProps {
  ids: readonly Id[]
  languageId: Id
  /** One is led there: it must have its height at once. */
  isSought: boolean
}

const Scene = view<SceneProps>('translation/scene', ({ ids, languageId, isSought }) => {
  const element = useRef<HTMLElement>(null)
  // Until then the section is an empty box of estimated height, so the scrollbar is roughly right:
  // 12 paragraphs reserve 480 pixels.
  const isSeen = useSeen(element) || isSought
  return (
    <section ref={element} style={isSeen ? undefined : { height: ids.length * paragraphHeight }}>
      {isSeen && ids.map((id) => <Pair key={id} paragraphId={id} languageId={languageId} />)}
    </section>
  )
})

/** The script's scenes, each with its paragraphs; what stands before the first one is one, too. */
function scenesOf({ subscribe }: ViewContext): Id[][] {
  const isScene = new Set(subscribe('ids-of-kind', 'scene'))
  // Begins with one empty scene so that there is always one to push into. The order p, s1, a, s2,
  // with s1 and s2 as scene headings, gives [p], [s1, a], [s2].
  const scenes: Id[][] = [[]]
  for (const id of subscribe('order-ids') ?? []) {
    // The length check keeps a script that opens with a heading from getting an empty scene in
    // front.
    if (isScene.has(id) && scenes.at(-1)!.length > 0) scenes.push([])
    scenes.at(-1)!.push(id)
  }
  return scenes
}

const width = 560

/** On the sheet the caret is where one has translated last. */
function useReturnToSheet({ system }: ViewContext): void {
  useEffect(() => {
    // Remembers which script was open when the columns appeared, for the comparison on leaving.
    const { topic } = system.db
    return () => {
      // Read on leaving and not before, since the caret has moved on by then.
      const { paragraphId, place } = system.db.ui.focusState ?? {}
      // Nothing is sent when another script has been opened, or when the focus is outside the
      // document.
      if (system.db.topic !== topic || place !== 'document' || paragraphId === undefined) return
      // Scrolling comes first; the focus event then carries scroll: false so as not to move the
      // sheet again.
      system.dispatch(event('scroll-to-paragraph', { paragraphId, block: 'start' }))
      system.dispatch(event('focus-paragraph', { paragraphId, offset: 0, scroll: false }))
    }
  }, [system])
}

/** Each paragraph beside what it is in the chosen language. */
export const TwoColumns = view('translation/two-columns', (_props, context) => {
  const { subscribe } = context
  const languageId = subscribe('translation-language')
  const container = useRef<HTMLDivElement>(null)
  const scenes = scenesOf(context)
  const sceneId = subscribe('translated-scene')
  // Gives -1 when no scene matches. Then nothing is scrolled to, and only the first scene counts
  // as sought, as 0 lies one away from -1.
  const here = scenes.findIndex((ids) => ids.includes(sceneId ?? ''))
  // A translation field has another name than 'content', so typing there does not make the view
  // jump. No focus at all counts as writing, too.
  const isWriting = subscribe('focus-state')?.field !== 'content'
  useReturnToSheet(context)
  useEffect(() => {
    // Whoever comes from a scene goes on there, and the contents lead to another one. Those who write are there.
    if (!isWriting) container.current?.querySelectorAll('section')[here]?.scrollIntoView({ block: 'start' })
  }, [sceneId])
  // Stands after the hooks, because React needs them called in the same order on each render.
  if (languageId === undefined) return null
  return (
    <div ref={container} className="tw:h-full tw:overflow-y-auto tw:bg-page tw:px-10 tw:py-6">
      <ScriptText width={width}>
        {scenes.map((ids, index) => (
          <Scene
            key={`${languageId} ${ids[0]}`}
            ids={ids}
            languageId={languageId}
            isSought={Math.abs(index - here) <= 1}
          />
        ))}
      </ScriptText>
    </div>
  )
})
