/*
 * Gives each column its label, width and cell text, under the key by which the view settings and
 * the stored sizes find it. A row gathers its data once as Needed, and each text function takes
 * its part from that.
 */
import type { ResourceDays } from '#domain/schedule'
import type { Translate } from '#page/core'
import type { ViewColumn } from '../views/types'

interface Needed {
  days: ResourceDays
  strips: string
  coveredDates: string
}

interface Column extends ViewColumn {
  width: number
  /** Stands under "Total Days". */
  isTotal?: true
  text: (needed: Needed, translate: Translate) => string
}

/** What stands before the dates, behind number and name. */
export const columns: Readonly<Record<string, Column>> = {
  strips: {
    label: (translate) => translate('dood.column-strips', 'Strips'),
    width: 128,
    text: ({ strips }) => strips,
  },
  availability: {
    label: (translate) => translate('resources.column-availability', 'Availability'),
    width: 92,
    text: ({ coveredDates }, translate) => coveredDates || translate('resources.always', 'Always'),
    optional: true,
  },
  work: {
    label: (translate) => translate('dood.column-work', 'Work'),
    width: 48,
    isTotal: true,
    // A count of 0 leaves the cell empty, so that only days of work stand out.
    text: ({ days }) => String(days.work || ''),
  },
  hold: {
    label: (translate) => translate('dood.column-hold', 'Hold'),
    width: 48,
    isTotal: true,
    text: ({ days }) => String(days.hold || ''),
  },
}
