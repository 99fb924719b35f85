/*
 * Holds the release notes as typed data and picks out what concerns one edition. A note has a
 * date, a wording and perhaps items, and an item names the editions it is meant for. itemsOf
 * compares that list with the reader's edition and keeps the written order. Nothing here sorts by
 * date, so a new note has to be put at the front by hand.
 */
import type { AppEvent } from '#page/core'
import { event } from '#page/core'
import type { FeedEntry } from '#page/kit'
import type { Edition } from '#protocol'

/** Its key and its English. */
export type Text = readonly [key: string, text: string]

/**
 * One thing a note tells of. Only the description and the editions are required; an item without
 * an action simply has nothing to open.
 */
export interface ReleaseItem {
  title?: Text
  description: Text
  /** An address to read on, or what tries it at once. */
  action?: string | AppEvent
  /**
   * itemsOf goes by this list alone, so an item with an empty list would be shown in no edition.
   */
  editions: readonly Edition[]
}

export interface ReleaseNote extends FeedEntry {
  title?: Text
  /** A word beside the title, in a colour of its own. */
  tag?: { label: Text; color: string }
  /** The desktop program has to be as new as that. */
  requiredVersion?: string
  /** A line without items. */
  isShort?: true
  /**
   * May be left out: itemsOf then starts from an empty list and returns one, instead of failing on
   * undefined.
   */
  items?: readonly ReleaseItem[]
}

/**
 * The names stay literal types through "as const"; a plain array would widen them to string.
 */
const both = ['velmorapro', 'quorvel'] as const
/**
 * Of the eight items below, four carry this list, so itemsOf gives eight for 'velmorapro' and four
 * for 'quorvel'.
 */
const screenplays = ['velmorapro'] as const
/**
 * Noon in UTC falls on the same calendar day from twelve hours behind UTC to almost twelve ahead;
 * midnight would show the day before anywhere to the west.
 */
const noon = (day: string) => Date.parse(`${day}T12:00:00Z`)

/** What has become possible, the newest first. */
export const releaseNotes: readonly ReleaseNote[] = [
  {
    date: noon('2026-12-31'),
    title: ['news.production', 'From the first line to the last'],
    tag: { label: ['news.first', 'First release'], color: 'teal' },
    items: [
      {
        title: ['news.schedules', 'Schedules'],
        description: [
          'news.schedules-text',
          'Publish a script, and each scene is a strip on a board. Drag them into days, or have an order proposed.',
        ],
        action: '/help/schedule',
        editions: screenplays,
      },
      {
        title: ['news.call-sheets', 'Call sheets'],
        description: ['news.call-sheets-text', 'They come filled from the schedule, and fit on their pages.'],
        action: '/help/call-sheets',
        editions: screenplays,
      },
      {
        title: ['news.breakdown', 'Breakdown'],
        description: ['news.breakdown-text', 'Mark a word, press a letter, tagged.'],
        action: '/help/breakdown',
        editions: screenplays,
      },
      {
        title: ['news.table-reads', 'Table reads'],
        description: ['news.table-reads-text', 'Hear your script, each character in a voice of their own.'],
        action: '/help/hear-it',
        editions: screenplays,
      },
      {
        title: ['news.sprints', 'Focus and sprints'],
        description: ['news.sprints-text', 'A page with nothing around it, a clock, and the days on which you wrote.'],
        action: '/help/sprints',
        editions: both,
      },
      {
        title: ['news.lessons', 'Skills'],
        description: [
          'news.lessons-text',
          'Under “Skills”, beside your page: each points at things in your own window, and goes on as you use them.',
        ],
        editions: both,
      },
      {
        title: ['news.month', 'A whole text in a month'],
        description: ['news.month-text', 'Choose one, and your desk shows what each day has brought.'],
        action: '/help/writing-month',
        editions: both,
      },
      {
        title: ['news.help', 'Help'],
        description: ['news.help-text', 'Press Ctrl+/ wherever you have a question.'],
        action: event('help/toggle', {}),
        editions: both,
      },
    ],
  },
]

/** Shown to whoever reads in this edition. */
export const itemsOf = ({ items = [] }: ReleaseNote, edition: Edition): ReleaseItem[] =>
  items.filter(({ editions }) => editions.includes(edition))
