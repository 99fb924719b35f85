/*
 * Makes footnotes a place to search, as a single part with its own paragraph order, and opens
 * their sidebar tab to show a result.
 */
import { event } from '#page/core'
import type { FindSection } from '../find'
import { footnoteOrder } from './types'

export const findSection: FindSection = {
  label: 'Footnotes',
  icon: 'phosphor/asterisk',
  order: 50,
  onPages: true,
  editions: ['quorvel'],
  parts: (_db, translate) => [{ id: '', title: translate('find.footnotes', 'Footnotes'), orderPath: footnoteOrder }],
  show: () => [event('show-right-sidebar-tab', { tab: 'footnotes' })],
}
