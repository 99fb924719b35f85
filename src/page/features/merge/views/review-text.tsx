/*
 * Draws one paragraph of a draft with its insertions and deletions marked. ReviewText works out
 * the format, adds what the kind calls for, such as a list sign or a picture, and sends each rich
 * text field through MarkedText. There the changes become decorations, or the deletions are cut
 * out first and leave small signs in their places. The side decides whose list numbers are used,
 * while format, numbering and colouring come from subscriptions.
 */
import type { CSSProperties } from 'react'
import { shownChanges } from '#domain/compare'
import {
  deleteRange,
  effectiveFormat,
  formatAtLevel,
  formatSceneNumber,
  listKinds,
  type Paragraph,
  type RichText,
  richTextOf,
  richtextKeys,
} from '#domain/document'
import { imageLines } from '#domain/layout'
import { citation } from '#domain/notes'
import { view } from '#page/core'
import { ChangedWords, firstLine, ListSign, StaticText, textStyle } from '#page/editor'
import { cn, colorValue, isColorName, Picture, scriptImageUrl, UiCheckbox, useTooltip } from '#page/kit'
import type { DraftSide } from '../types'

/** The text without what was taken out of it, and what stood where. */
function withoutDeletions(text: RichText) {
  // The words are copied out before anything is cut, since the signs still need them afterwards.
  const gone = shownChanges(text)
    .filter(({ kind }) => kind === 'del')
    .map(({ start, end }) => ({ pos: start, delete: text.text.slice(start, end) }))
  // Counts the characters removed so far. This relies on the changes coming in ascending order.
  let length = 0
  const removed = gone.map(({ pos, delete: words }) => {
    // Moves a position from the full text into the shortened one. With 'abcdefghij' and deletions
    // at 2–4 and 7–8, the offsets are 2 and 7 - 2 = 5; the text left is 'abefgij', and 5 lies
    // between 'g' and 'i', where 'h' stood.
    const offset = pos - length
    length += words.length
    return { offset, words }
  })
  // Cuts from the last deletion to the first, so the positions still to come are not shifted by a
  // cut before them.
  return { shown: gone.reduceRight(deleteRange, text), removed }
}

/** In place of removed words; they are read with the pointer over it. */
const RemovedWords = ({ words }: { words: string }) => (
  <span
    role="img"
    aria-label={words}
    className="merge-removed no-sel"
    {...useTooltip({ label: <span className="tw:written">{words}</span>, side: 'bottom', maxWidth: 320 })}
  />
)

const MarkedText = view<{ text: RichText }>('merge/marked-text', ({ text }, { subscribe }) => {
  const byAuthor = subscribe('ui-value', 'merge-coloring') === 'by-author'
  const { shown, removed } = subscribe('ui-flag-open?', 'merge-hide-deletions')
    ? withoutDeletions(text)
    : { shown: text, removed: [] }
  // The changes are read again from the text that is really shown, so their ranges fit it after
  // deletions were cut out.
  const decorations = shownChanges(shown).flatMap(({ start, end, kind, owner }) => {
    const color = byAuthor ? `by-who collab-${subscribe('collaborator-color', owner)}` : 'by-kind'
    // Kinds other than insertion and deletion yield an empty array and so leave no mark.
    return kind === 'ins' || kind === 'del' ? [{ start, end, tag: kind, className: `changemark-${kind} ${color}` }] : []
  })
  const signs = removed.map(({ offset, words }) => ({ offset, sign: <RemovedWords words={words} /> }))
  return <StaticText content={shown} decorations={decorations} signs={signs} />
})

const ImageText = view<{ paragraph: Paragraph }>('merge/image-text', ({ paragraph }, { subscribe, translate, env }) => {
  const { imageKey, imageSize, content } = paragraph
  const scriptId = subscribe('current-script-id')
  // The address needs the key and the script, and the shape needs the size; if one is missing, a
  // word stands in for the picture.
  if (!imageKey || !imageSize || !scriptId)
    return <em className="tw:text-muted-foreground">{translate('merge.picture', 'Picture')}</em>
  // The height is a number of script lines and the width follows from the ratio: a size of [800,
  // 600] gives '800 / 600'.
  return (
    <Picture
      src={scriptImageUrl(env.clientConfig?.filesUrl, scriptId, imageKey)}
      alt={content?.text ?? ''}
      className="merge-image"
      style={{
        height: `calc(${imageLines(paragraph, subscribe('merge-format'))} * var(--line))`,
        aspectRatio: `${imageSize[0]} / ${imageSize[1]}`,
      }}
    />
  )
})

/**
 * A value that isn't a known colour name sets no '--beat' at all, so nothing unchecked gets into
 * the style.
 */
const cardStyle = (color: unknown) =>
  isColorName(color) ? ({ '--beat': colorValue(color) } as CSSProperties) : undefined

const ItemSign = view<{ item: Paragraph; side: DraftSide }>(
  'merge/item-sign',
  ({ item: { id, kind, checked = false }, side }, { subscribe, translate }) => {
    // An item that only main has may be drawn with the default side 'copy', where it has no
    // number; main's number is then used.
    const { main, copy } = subscribe('merge-numbers')
    return (
      <ListSign
        kind={kind}
        number={(side === 'main' ? main : copy).items.get(id) ?? main.items.get(id)}
        isTicked={checked}
        box={<UiCheckbox aria-label={translate('editor.done', 'Done')} checked={checked} readOnly />}
      />
    )
  },
)

/** What is known of a source, beside what was when the copy was made. */
const SourceFacts = view<{ source: Paragraph }>('merge/source-facts', ({ source }, { subscribe }) => {
  const { base } = subscribe('merge-review')?.versions ?? {}
  // Both citations are written in main's style, so a different style in the copy doesn't show up
  // as changed words.
  const { style } = subscribe('merge-numbers').main.citations
  // A source that is new since the copy was made is compared with itself, and so shows no change.
  const before = base?.paragraphs[source.id] ?? source
  return (
    <p className="tw:written tw:text-sm tw:text-muted-foreground">
      <ChangedWords before={citation(before, { style }).text} after={citation(source, { style }).text} />
    </p>
  )
})

interface ReviewTextProps {
  paragraph: Paragraph
  /** Whose it is, where it stands beside the other's. */
  side?: DraftSide
  /**
   * Adds the change bar in its moved form, even where the paragraph has no insertion of its own.
   */
  isMoved?: boolean
  /**
   * Takes the change bar away, whether it is for an insertion or a move.
   */
  isGhost?: boolean
}

/** One paragraph as a draft has it, with its changes marked. */
export const ReviewText = view<ReviewTextProps>(
  'merge/review-text',
  ({ paragraph, side = 'copy', isMoved = false, isGhost = false }, { subscribe }) => {
    const { kind, sceneNumber, color, listLevel } = paragraph
    const isCard = kind.startsWith('outline/')
    const isItem = listKinds.has(kind)
    const format = subscribe('merge-format')
    const ownFormat = effectiveFormat(paragraph, format.elements[kind])
    // List items take their format from their level; for other kinds the level is ignored.
    const element = isItem ? formatAtLevel(ownFormat, listLevel) : ownFormat
    // These concern the paragraph as a whole, not words within it, and only their presence counts.
    const { ins, del } = paragraph as { ins?: unknown; del?: unknown }
    // A card is styled by its colour alone and gets none of the text format worked out above.
    return (
      <div
        className={cn(
          'merge-text',
          `kind-${kind}`,
          isCard && 'merge-card',
          del !== undefined && 'changemark-del by-kind',
          isGhost && 'merge-ghost',
        )}
        style={isCard ? cardStyle(color) : { ...firstLine(element), ...textStyle(element) }}
      >
        {(ins !== undefined || isMoved) && !isGhost && (
          <i className={cn('change-bar by-kind', isMoved && 'change-bar-moved')} />
        )}
        {sceneNumber && (
          <span className="scene-number no-sel">{formatSceneNumber(sceneNumber, format.elements.scene ?? {})}</span>
        )}
        {isItem && <ItemSign item={paragraph} side={side} />}
        {kind === 'image' && <ImageText paragraph={paragraph} />}
        {richtextKeys(paragraph).map((field) => {
          // A field without text draws nothing.
          const text = richTextOf(paragraph, field)
          return text && <MarkedText key={field} text={text} />
        })}
        {paragraph.source && <SourceFacts source={paragraph} />}
      </div>
    )
  },
)
