import { expect, test } from 'vitest'
import type { Subscribe } from '#page/core'
import { offeredPages, pageFor } from './pages'
import type { SettingsPage } from './types'

const page = (section: SettingsPage['section'], order: number, offered = true): SettingsPage => ({
  section,
  order,
  label: '',
  view: () => null,
  when: () => offered,
})

const subscribe = (() => undefined) as unknown as Subscribe
const offered = offeredPages(
  {
    info: page('document', 1, false),
    'display-preferences': page('account', 1),
    'headers-footers': page('document', 2),
    'account/profile': page('account', 2),
    page: page('document', 3),
  },
  subscribe,
)

test.each([
  ['page', 'page'],
  ['document', 'headers-footers'],
  ['account', 'display-preferences'],
  ['info', 'display-preferences'],
  [undefined, 'display-preferences'],
])('whoever asks for %s gets %s', (wanted, found) => expect(pageFor(offered, wanted)?.[0]).toBe(found))
