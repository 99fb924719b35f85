import { entriesHere, type Registries, type Subscribe } from '#page/core'
import type { SettingsPage, SettingsPageKey, SettingsSection } from './types'

export const sections: readonly SettingsSection[] = ['account', 'document', 'elements', 'project', 'production']

/** What every account has; shown where a page that was asked for isn't offered. */
const defaultPage: SettingsPageKey = 'display-preferences'

/** What pages are called in links, where that isn't their key. */
const otherNames: Readonly<Record<string, SettingsPageKey>> = {
  app: 'account/app',
  'app/configuration': 'account/app',
  'production/numbers': 'production/scene-numbers',
  'production/dialog-numbers': 'production/scene-numbers',
}

export type Entry = [key: SettingsPageKey, page: SettingsPage]

/** The pages that are offered now, by section and place. */
export const offeredPages = (pages: Registries['settingsPages'], subscribe: Subscribe): Entry[] =>
  entriesHere(pages, subscribe)
    .filter(([, { when }]) => when?.(subscribe) ?? true)
    .sort(([, a], [, b]) => sections.indexOf(a.section) - sections.indexOf(b.section))

/** A page by its key, or the first one of a section. */
export function pageFor(offered: readonly Entry[], asked = ''): Entry | undefined {
  const wanted = otherNames[asked] ?? asked
  return (
    offered.find(([key]) => key === wanted) ??
    offered.find(([, { section }]) => section === wanted) ??
    offered.find(([key]) => key === defaultPage) ??
    offered[0]
  )
}
