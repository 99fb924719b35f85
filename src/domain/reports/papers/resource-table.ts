/*
 * Turns chosen resources into rows of CSV cells, with the translated column titles as the first
 * row. A list of column descriptions decides what is shown: each has a title, a function that
 * derives its cell and, for some, a limit to certain kinds of category. resourceTable settles the
 * columns once from the chosen category, then gathers the facts of each resource and hands them to
 * those columns. The limit is tested again for each row, because a table without a chosen category
 * mixes kinds.
 */
import type { Category } from '#domain/breakdown'
import type { Id } from '#domain/ids'
import { resourceUse } from '#domain/schedule'
import type { CsvCell } from '../csv'
import type { PaperText } from '../paper-language'
import { boardOf, type PaperChoice, type PaperSource } from '../paper-source'
import { documentsOf, pictureUrls, type ResourceFacts, resourceFacts } from './resource-facts'

interface TableColumn {
  title: PaperText
  /** Of which categories; absent: of all. */
  kinds?: readonly string[]
  text: (facts: ResourceFacts, names: ReadonlyMap<Id, string>, source: PaperSource) => CsvCell
}

const withContacts = ['tag/cast', 'tag/set', 'tag/crew']

const columns: readonly TableColumn[] = [
  { title: 'Category', text: ({ category }) => category?.label },
  { title: 'Resource ID', text: ({ resource }) => resource.categoryNumber },
  { title: 'Name', text: ({ title }) => title },
  { title: 'Status', text: ({ status }) => status },
  {
    title: 'Available Dates',
    // A period that begins and ends on the same date is printed as that one date. An empty list
    // counts like a missing one: both give "Always".
    text: ({ resource: { availability } }, _names, { language }) =>
      availability?.length
        ? availability.map(({ from, to }) => (from === to ? from : `${from} - ${to}`)).join('; ')
        : language.say('Always'),
  },
  { title: 'Shooting Dates', text: ({ dates }) => [...new Set(dates)].sort().join('; ') },
  {
    title: 'Linked Resources',
    // The keys of linkedResources are ids. Those that names doesn't know are dropped, and the
    // numeric comparison puts "cast#2" before "cast#10".
    text: ({ resource }, names) =>
      Object.keys(resource.linkedResources ?? {})
        .flatMap((id) => names.get(id) ?? [])
        .sort((a, b) => a.localeCompare(b, undefined, { numeric: true }))
        .join('; '),
  },
  { title: 'Assigned Strips', text: ({ strips }) => strips.map(({ name }) => name).join('; ') },
  {
    title: 'Attachments',
    text: ({ resource }, _names, source) =>
      [...pictureUrls(source, resource), ...documentsOf(source, resource).map(({ url }) => url)].join('; '),
  },
  { title: 'Description', text: ({ resource }) => resource.description?.text },
  { title: 'Contact Name', kinds: withContacts, text: ({ contact }) => contact?.name },
  { title: 'Email', kinds: withContacts, text: ({ contact }) => contact?.email },
  { title: 'Phone', kinds: withContacts, text: ({ contact }) => contact?.phoneNumber },
  { title: 'Department', kinds: ['tag/crew'], text: ({ resource }) => resource.department },
  { title: 'Quantity', kinds: ['tag/extra'], text: ({ resource }) => resource.quantity },
  { title: 'Address', kinds: ['tag/set'], text: ({ resource }) => resource.address },
]

/** "cast#3" */
function shortNames({ index, categories }: PaperSource): ReadonlyMap<Id, string> {
  const labels = new Map(categories.map(({ id, label }) => [id, label.toLowerCase()]))
  // Deleted resources get no name here, which is what keeps links to them out of "Linked
  // Resources".
  return new Map(
    [...index.scenes.resources.byId.values()]
      .filter(({ deleted }) => !deleted)
      .map(({ id, category, categoryNumber }) => [id, `${labels.get(category) ?? ''}#${categoryNumber ?? ''}`]),
  )
}

/**
 * Without a category every column passes. A category that has no kind gets only the columns
 * without a limit.
 */
const isOf = ({ kinds }: TableColumn, category: Category | undefined) =>
  !category || !kinds || (category.kind !== undefined && kinds.includes(category.kind))

/** Resources as a table for spreadsheets, its head first; of one category, with what only that has. */
export function resourceTable(source: PaperSource, choice: PaperChoice): CsvCell[][] {
  const place = boardOf(source, choice)
  if (!place) return []
  const category = source.categories.find(({ id }) => id === choice.categoryId)
  const shown = columns.filter((column) => isOf(column, category))
  const uses = resourceUse(place.index)
  const names = shortNames(source)
  // Rows follow the order of the chosen ids, and ids without a resource are skipped. Without ids
  // the table is its head alone.
  const resources = (choice.ids ?? []).flatMap((id) => source.index.scenes.resources.byId.get(id) ?? [])
  return [
    shown.map(({ title }) => source.language.say(title)),
    ...resources.map((resource) => {
      const facts = resourceFacts(source, place, resource, uses.get(resource.id))
      // A column that doesn't fit the resource still yields undefined, so that each row has as
      // many cells as the head.
      return shown.map((column) => (isOf(column, facts.category) ? column.text(facts, names, source) : undefined))
    }),
  ]
}
