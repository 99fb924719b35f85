import type { Id } from '#domain/ids'
import { type PaperLanguage, type PaperLanguageId, paperLanguages } from '../paper-language'
import { childrenOf, type Layout, layoutText, newNode, readLayout, rootId } from './layout'
import { column, columns, customTable, insertPiece, page, presetTable, widget } from './layout-edits'

const places = ({ say }: PaperLanguage) =>
  customTable(
    [
      [say('Base'), ''],
      [say('Parking'), ''],
      [say('Hospital'), ''],
    ],
    { 'hide-title': true, 'hide-headers': true },
  )

/** Ids in the order of the page: whoever makes this layout makes the same text. */
function numbered(layout: Layout): Layout {
  const ids = new Map<Id, Id>()
  const visit = (id: Id) => {
    ids.set(id, id === rootId ? id : `w${ids.size}`)
    for (const child of childrenOf(layout, id)) visit(child)
  }
  visit(rootId)
  const text = layoutText(Object.fromEntries([...ids.keys()].map((id) => [id, layout[id]!])))
  const plain = [...ids].reduce((changed, [id, name]) => changed.replaceAll(`"${id}"`, `"${name}"`), text)
  const columnIds = [...new Set(plain.match(/[\da-f]{8}-[\da-f-]{27}/g))]
  return readLayout(columnIds.reduce((changed, id, index) => changed.replaceAll(id, `c${index}`), plain))!
}

function composed(language: PaperLanguage): Layout {
  const first = page(
    columns(
      column(widget('ProjectTitle'), places(language)),
      column(widget('CrewCall')),
      column(widget('DayLabel'), widget('ShootingDate'), widget('Weather')),
    ),
    presetTable('schedule'),
    presetTable('talents'),
    columns(column(presetTable('background')), column(widget('DepartmentNotes'))),
    presetTable('advance-schedule'),
  )
  const second = page(columns(column(widget('KeyContacts')), column(widget('DayNotes'))), presetTable('crew'))
  const empty: Layout = { [rootId]: newNode('PageRoot', null) }
  return [first, second].reduce((layout, piece, index) => insertPiece(layout, piece, { parent: rootId, index }), empty)
}

/** What a call sheet looks like before anybody has arranged one. */
export const defaultLayouts: Readonly<Record<PaperLanguageId, Layout>> = {
  en: numbered(composed(paperLanguages.en)),
  fr: numbered(composed(paperLanguages.fr)),
}

export const defaultLayout = defaultLayouts.en
