/*
 * Puts into words, in the paper's language, what a view filters or what a report was narrowed to.
 * Each working filter becomes a phrase, and the phrases are joined by the match mode; related ids
 * are looked up on one board and named one by one. Both ways end in undefined instead of an empty
 * text, so that a caller can leave the note out.
 */
import type { Id } from '#domain/ids'
import { entitiesOf, type Filtering, shownName, type ViewFilter, workingFilters } from '#domain/schedule'
import type { PaperText } from '../paper-language'
import type { PaperSource } from '../paper-source'
import { columns, isColumn } from './strip-board'

const operators: Readonly<Record<ViewFilter['operator'], PaperText>> = {
  contains: 'contains',
  'contains-not': 'does not contain',
  has: 'has',
  'has-not': 'has no',
  '=': 'is',
  'not=': 'is not',
  is: 'is',
  'is-not': 'is not',
}

const mostNames = 6

function namesOf({ document, language }: PaperSource, ids: readonly Id[]): string {
  const names = entitiesOf(document, 'production/resource', ids).map(
    (resource) => shownName(resource).trim() || language.say('Unnamed resource'),
  )
  // Eight names give six and " +2"; with six or fewer this is zero or less and nothing is added.
  const others = names.length - mostNames
  return names.slice(0, mostNames).join(', ') + (others > 0 ? ` +${others}` : '')
}

function textOf(source: PaperSource, filter: ViewFilter): string {
  const { categories } = source
  const { say } = source.language
  const how = say(operators[filter.operator])
  if (filter.filterKind === 'column') {
    // isColumn has to come first, as it guards the lookup; an unknown column or an empty label
    // falls back to "No.".
    const subject = say((isColumn(filter.column) && columns[filter.column].label) || 'No.')
    return filter.value === undefined ? `${how} ${subject}` : `${subject} ${how} ${filter.value}`
  }
  if (filter.filterKind === 'tag') {
    // Goes by the value, not the key: an id set to false isn't chosen. The order is that of the
    // categories.
    const chosen = categories.filter(({ id }) => filter.tagIds[id])
    return `${say('Category')} ${how} ${chosen.map(({ label }) => label).join(', ')}`
  }
  const category = categories.find(({ id }) => id === filter.categoryId)
  return `${category?.label ?? say('Resources')} ${how} ${namesOf(source, Object.keys(filter.resourceIds))}`
}

/** What a view hides, for those who have nothing but its paper. */
export function filterText(source: PaperSource, filtering: Filtering): string | undefined {
  const texts = workingFilters(filtering).map((filter) => textOf(source, filter))
  const between = source.language.say(filtering.matchMode === 'and' ? 'and' : 'or')
  return texts.join(` ${between} `) || undefined
}

/** The same of the days, strips, sets and cast that a report has to do with. */
export function relatedText(source: PaperSource, boardId: Id, ids: readonly Id[]): string | undefined {
  const index = source.index.boards[boardId]
  const { language } = source
  const names = ids.flatMap((id) => {
    // Without an index for the board, all ids are named as resources.
    const strip = index?.strips[id]
    if (strip) return language.say('Strip #%1', strip.number)
    return index?.days[id] ? language.say('Day %1', index.days[id].number) : namesOf(source, [id])
  })
  return names.join(', ') || undefined
}
