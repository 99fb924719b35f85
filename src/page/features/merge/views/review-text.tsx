import { shownChanges } from '#domain/compare'
import {
  deleteRange,
  effectiveFormat,
  formatSceneNumber,
  type Paragraph,
  type RichText,
  richTextOf,
  richtextKeys,
} from '#domain/document'
import { view } from '#page/core'
import { StaticText, textStyle } from '#page/editor'
import { cn } from '#page/kit'

/** The text without what was taken out of it. */
const withoutDeletions = (text: RichText): RichText =>
  shownChanges(text)
    .filter(({ kind }) => kind === 'del')
    .reduceRight((rest, { start, end }) => deleteRange(rest, { pos: start, delete: text.text.slice(start, end) }), text)

const MarkedText = view<{ text: RichText }>('editor.components.merge/marked-text', ({ text }, { subscribe }) => {
  const byAuthor = subscribe('ui-value', 'merge-coloring') === 'by-author'
  const shown = subscribe('ui-flag-open?', 'merge-hide-deletions') ? withoutDeletions(text) : text
  const decorations = shownChanges(shown).flatMap(({ start, end, kind, owner }) => {
    const color = byAuthor ? `by-who collab-${subscribe('collaborator-color', owner)}` : 'by-kind'
    return kind === 'ins' || kind === 'del' ? [{ start, end, className: `changemark-${kind} ${color}` }] : []
  })
  return <StaticText content={shown} decorations={decorations} />
})

const pictures: ReadonlySet<string> = new Set(['image', 'video'])

/** One paragraph as a draft has it, with its changes marked. */
export const ReviewText = view<{ paragraph: Paragraph; isMoved?: boolean; isGhost?: boolean }>(
  'editor.components.merge/text',
  ({ paragraph, isMoved = false, isGhost = false }, { subscribe, translate }) => {
    const { kind, sceneNumber } = paragraph
    const format = subscribe('merge-format')
    const element = effectiveFormat(paragraph, format.elements[kind])
    const { ins, del } = paragraph as { ins?: unknown; del?: unknown }
    return (
      <div
        className={cn(
          'merge-text',
          `kind-${kind}`,
          del !== undefined && 'changemark-del by-kind',
          isGhost && 'merge-ghost',
        )}
        style={textStyle(element)}
      >
        {(ins !== undefined || isMoved) && !isGhost && (
          <i className={cn('change-bar by-kind', isMoved && 'change-bar-moved')} />
        )}
        {sceneNumber && (
          <span className="scene-number no-sel">{formatSceneNumber(sceneNumber, format.elements.scene ?? {})}</span>
        )}
        {pictures.has(kind) ? (
          <em className="tw:text-muted-foreground">{translate('merge.picture', 'Picture')}</em>
        ) : (
          richtextKeys(paragraph).map((field) => {
            const text = richTextOf(paragraph, field)
            return text && <MarkedText key={field} text={text} />
          })
        )}
      </div>
    )
  },
)
