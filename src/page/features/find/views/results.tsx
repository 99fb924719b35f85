/*
 * Draws the matches as a windowed list of headings and lines. `Results` gets flat rows from
 * `search-rows`, each being either a heading with its count or a match with its index. Each match
 * cuts its text into what stands before, the found words and what follows, so that the middle can
 * be marked. A click sends the index of the match, and `active` in `find-state` decides which line
 * is highlighted and scrolled to.
 */
import { useEffect } from 'react'
import { capsKinds, emptyRichText, paragraphPlainText, subRichText } from '#domain/document'
import { withCitations } from '#domain/notes'
import { event, view } from '#page/core'
import { cn, isIconId, UiIcon, WindowedList } from '#page/kit'
import type { FoundMatch, SearchRow } from '../types'

/**
 * The list's state is read under this name when scrolling. The `nav` and the selector in the
 * effect spell out the same word themselves, so a change here has to be made there too.
 */
const listId = 'search-results'
const row = 'tw:grid tw:h-6.5 tw:w-full tw:grid-cols-[16px_1fr_auto] tw:items-center tw:gap-x-3 tw:px-3 tw:text-left'

/** What a list of matches stands under: the scene, or what the texts belong to. */
const Heading = view<{ match: FoundMatch; count: number }>('find/heading', (props, context) => {
  const { match, count } = props
  const { subscribe, system } = context
  const { section, heading } = match
  // As long as there is no result, or it lacks this part, the empty object leaves both names
  // undefined.
  const { title, name } = subscribe('find-state').found?.parts[match.part] ?? {}
  // A heading of nothing but blanks is trimmed to an empty string, and the row then falls back to
  // the section's icon and the part's title and name.
  const text = heading && subscribe('paragraph-text', heading)?.text.trim()
  const kind = heading && subscribe('paragraph-kind', heading)
  return (
    <div className={cn(row, 'tw:h-7.5 tw:pt-1 tw:text-xs tw:text-faint-foreground')}>
      {text ? (
        <span className="tw:text-right tw:tabular-nums">{subscribe('scene-number-text', heading)}</span>
      ) : (
        <UiIcon icon={system.registry('findSections')[section]!.icon} className="tw:text-icon" />
      )}
      <span className="tw:truncate">
        {text ? (
          <span className={cn('tw:written', capsKinds.has(kind ?? '') && 'tw:uppercase')}>{text}</span>
        ) : (
          <>
            {title}
            {name && (
              <>
                {' – '}
                <span className="tw:written">{name}</span>
              </>
            )}
          </>
        )}
      </span>
      <span className="tw:tabular-nums">{count}</span>
    </div>
  )
})

/** So much of the text is shown before the match, from the beginning of a word. */
const lead = 24

/**
 * Finds where the shown text begins. For an offset of 40 the search for a blank starts at 16; a
 * blank at 19 gives 20, the start of the next word. If there is no blank before the match, as
 * within one long word, the cut is made exactly 24 characters ahead. Up to an offset of 24
 * everything is shown.
 */
function startOf(text: string, offset: number): number {
  if (offset <= lead) return 0
  const blank = text.indexOf(' ', offset - lead)
  return blank < 0 || blank >= offset ? offset - lead : blank + 1
}

const Match = view<{ match: FoundMatch; index: number; isFirst: boolean }>(
  'find/match',
  ({ match, index, isFirst }, { subscribe, dispatch, system }) => {
    const { id, field, kind, offset, length } = match
    const part = subscribe('find-state').found?.parts[match.part]
    // A part can bring its own texts along, and those come first; otherwise the paragraph's field
    // is read. If neither gives anything, the empty text keeps the line from failing.
    const outside = part && 'texts' in part ? part.texts.find((text) => text.id === id)?.content : undefined
    const content = outside ?? subscribe('paragraph-text', id, field) ?? emptyRichText
    const { document } = system.db
    // Offsets count in the rich text, so the content is cut first and turned into plain text
    // afterwards, when citations may change its length. A match at 10 with length 4 is read as 0
    // to 10, 10 to 14 and 14 to the end.
    const read = (start: number, end?: number) => {
      const piece = { id, kind, content: subRichText(content, start, end === undefined ? undefined : end - start) }
      return paragraphPlainText(document ? withCitations(document, piece) : piece)
    }
    const before = read(0, offset)
    const isCurrent = subscribe('find-state').active === index
    const icon = `elements/${kind}`
    // Measured in the finished plain text, so it takes `before.length` and not `offset`, which can
    // differ from it.
    const start = startOf(before, before.length)
    // One paragraph can hold several matches, but an element id may stand only once in a page, so
    // just the line with `isFirst` carries it. The effect in `Results` finds the current line by
    // `data-current`. At most 200 characters follow the match, as the line is truncated anyway.
    return (
      <button
        type="button"
        id={isFirst ? `search-result-${id}` : undefined}
        data-current={isCurrent || undefined}
        aria-current={isCurrent || undefined}
        tabIndex={-1}
        className={cn(
          row,
          'tw:relative tw:text-muted-foreground tw:hover:text-foreground tw:aria-[current]:bg-light-ui-off tw:aria-[current]:text-foreground',
          'tw:aria-[current]:before:absolute tw:aria-[current]:before:inset-y-0.75 tw:aria-[current]:before:left-0 tw:aria-[current]:before:w-0.75 tw:aria-[current]:before:bg-mark',
        )}
        onClick={() => dispatch(event('next-search-result', { index }))}
      >
        {isIconId(icon) ? <UiIcon icon={icon} className="tw:text-icon" /> : <span />}
        <span className={cn('tw:col-span-2 tw:written tw:truncate tw:text-xs', capsKinds.has(kind) && 'tw:uppercase')}>
          {start > 0 && '…'}
          {before.slice(start)}
          <mark className={isCurrent ? 'found found-now' : 'found'}>{read(offset, offset + length)}</mark>
          {read(offset + length).slice(0, 200)}
        </span>
      </button>
    )
  },
)

/**
 * Keys come from what a row holds and not from its position, so a line keeps its identity when
 * rows above it come or go. The offset tells two matches in the same field apart.
 */
const rowKey = (_index: number, line: SearchRow) =>
  'heading' in line
    ? `${line.heading.part} ${line.heading.heading} ${line.heading.id} ${line.heading.offset}`
    : `${line.match.id} ${line.match.field} ${line.match.offset}`

/** Every match with the words around it. */
export const Results = view('find/results', (_props, { subscribe, system, translate }) => {
  const rows = subscribe('search-rows')
  const { active } = subscribe('find-state')
  // A windowed list may not have drawn the active line. If it is there, `nearest` moves it no
  // further than needed, and not at all when it is in view. If not, its row is looked up by match
  // index, since headings shift the positions: match 0 under the first heading is row 1. The first
  // two rows are aligned to the end, which leaves room for the heading above them.
  useEffect(() => {
    const current = document.querySelector('#search-results [data-current]')
    if (current) current.scrollIntoView({ block: 'nearest' })
    const index = rows.findIndex((line) => 'match' in line && line.index === active)
    if (!current && index >= 0)
      system.read('list-state', listId)?.handle?.scrollToIndex({ index, align: index < 2 ? 'end' : 'center' })
  }, [active, rows])
  return (
    <nav id="search-results" aria-label={translate('find.results', 'Results')} className="tw:min-h-0">
      <WindowedList
        listId={listId}
        items={rows}
        itemKey={rowKey}
        paddingTop="0"
        paddingBottom="4px"
        renderItem={(_index, line) =>
          'heading' in line ? <Heading match={line.heading} count={line.count} /> : <Match {...line} />
        }
      />
    </nav>
  )
})
