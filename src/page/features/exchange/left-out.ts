/*
 * Tells in a single warning what an import could not bring along. The import handlers dispatch
 * 'file-partly-read' with the kinds that were left out, and each kind is looked up in a table of
 * translated words.
 */
import { defineEvents, event, type Translate } from '#page/core'
import type { LeftOut } from '#protocol'

/**
 * The `Record` type demands words for each kind, so a new kind in the protocol won't compile
 * without them.
 */
const names = (translate: Translate): Record<LeftOut, string> => ({
  comments: translate('import.comments', 'comments'),
  changes: translate('import.changes', 'marked changes (what was added is text now, what was deleted is gone)'),
  'hidden-text': translate('import.hidden-text', 'hidden text'),
  formulas: translate('import.formulas', 'formulas'),
  charts: translate('import.charts', 'charts'),
  tables: translate('import.tables', 'the lines of tables'),
  pictures: translate('import.pictures', 'some pictures'),
  'page-headers': translate('import.page-headers', 'headers and footers'),
  'list-numbers': translate('import.list-numbers', 'letters and other numbers of lists within lists'),
})

/**
 * An import into a document passes no file name, which leaves the heading undefined.
 */
export const events = defineEvents({
  'file-partly-read': ({ translate }, { leftOut, fileName }) => ({
    dispatch: [
      event('add-toast', {
        kind: 'warn',
        heading: fileName,
        text: translate('import.left-out', 'This didn’t come along from the file: %1.', [
          leftOut.map((what) => names(translate)[what]).join(', '),
        ]),
      }),
    ],
  }),
})
