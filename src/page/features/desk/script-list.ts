/*
 * Picks and orders the scripts of a desk section. They pass through the tab, the search, the
 * chosen order and, in projects, the rank of bibles and schedules. The counts returned beside them
 * tell how many the tab and search hold back.
 */
import type { Id } from '#domain/ids'
import { fuzzySearch } from '#page/kit'
import type { Script } from '#protocol'
import type { DeskSection, ListSettings, ScriptList } from './types'

const inTab = (tab: ListSettings['tab'], accountId: Id | undefined) => (script: Script) => {
  if (tab === 'archived') return script.archived === true
  if (script.archived) return false
  // Both comparisons must agree: 'my' wants the creator to be this account, 'others' wants the
  // opposite.
  return tab === 'all' || (script.createdBy === accountId) === (tab === 'my')
}

function matching(scripts: readonly Script[], search: string | undefined): readonly Script[] {
  if (!search?.trim()) return scripts
  const found = fuzzySearch(search, ['title', 'subtitle'], scripts)
  const ids = new Set(found.map(({ item }) => item.id))
  // Filtering the input by id keeps its order, where the search result may have another.
  return scripts.filter(({ id }) => ids.has(id))
}

/**
 * Numbers in a text count as numbers, so "9" comes before "10". Case and accents make no
 * difference.
 */
export const byText = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' }).compare

const orders: Record<ListSettings['sort'], (a: Script, b: Script) => number> = {
  'last-updated': (a, b) => b.lastUpdated - a.lastUpdated,
  title: (a, b) => byText(a.title, b.title),
  episode: (a, b) => byText(episodeKey(a), episodeKey(b)),
}

/**
 * Without an episode number the subtitle decides the place.
 */
const episodeKey = ({ settings, subtitle = '' }: Script) => String(settings.episode ?? subtitle)

/** In a project its bibles come first, then its schedules. */
const rank = ({ settings }: Script) => (settings.seriesBible ? 0 : settings.schedule ? 1 : 2)

/** What a section shows of its scripts. Without settings: all that are in use, the last edited first. */
export function listScripts(
  all: readonly Script[],
  section: DeskSection,
  accountId: Id | undefined,
  settings?: ListSettings,
): ScriptList {
  const scripts = settings ? all : all.filter(({ archived }) => !archived)
  const inSection = settings ? matching(scripts.filter(inTab(settings.tab, accountId)), settings.search) : scripts
  const sorted = inSection.toSorted(orders[settings?.sort ?? 'last-updated'])
  // toSorted is stable, so scripts of equal rank keep the order they just got.
  const shown = section === 'projects' ? sorted.toSorted((a, b) => rank(a) - rank(b)) : sorted
  // Archived scripts have a tab of their own and don't count as filtered out, except in that tab,
  // where the others do.
  const elsewhere = settings?.tab === 'archived' ? 0 : scripts.filter(({ archived }) => archived).length
  return {
    scripts: shown,
    total: scripts.length,
    filteredOut: settings ? scripts.length - elsewhere - shown.length : 0,
  }
}
