/*
 * Holds the built-in kinds of paragraph as plain data, one table for screenplays and one for
 * prose, with a merged one for lookups that don't know the edition. The layout code copies each
 * row's format and label into its edition's document format, over which a document's own settings
 * are laid. Other code reads the rows directly, such as the builder that asks whether a kind has
 * two columns. A change to a row therefore shows in every document that doesn't override it.
 */
import type { ElementFormat, ProseKind, ScreenplayKind } from './types'

/** What a kind of paragraph is called, how it looks and which keys choose it. */
export interface ElementDefinition {
  /**
   * Not a key: two kinds of prose are both called "Text".
   */
  label: string
  shortLabel?: string
  /** Shown where formats are previewed. */
  sample?: string
  /**
   * Digit and letter are unique within one edition's table only. Digit 1, for example, is a scene
   * heading in one and the first heading in the other, so a lookup by key has to know the edition.
   */
  shortcut?: { digit: number; letter: string }
  /**
   * Width, alignment and capitals left out here are taken from the page when the document's format
   * is built: an action becomes 60 wide in a screenplay, general text 65 in prose.
   */
  format: ElementFormat
  /**
   * Set for the four numbered headings. Neither the title nor a scene heading has it, though the
   * latter has a heading level.
   */
  heading?: true
  list?: true
}

/**
 * The one kind that stands in both tables. For that reason the check that tells a document's
 * edition by its kinds leaves it out.
 */
const image: ElementDefinition = {
  label: 'Image',
  format: { spaceBefore: 1, fontScale: 0.9, lineHeight: 1.5, keep: true },
}

/**
 * Its type demands a row for every screenplay kind. The advert is the only row with two columns,
 * which gives a new paragraph of that kind an empty right column from the start.
 */
export const screenplayElementTable: Readonly<Record<ScreenplayKind, ElementDefinition>> = {
  scene: {
    label: 'Scene Heading',
    shortLabel: 'Scene',
    sample: 'Int. Lorem Mansion - Day',
    shortcut: { digit: 1, letter: 's' },
    format: { spaceBefore: 1, indent: 0, headingLevel: 1, keep: false, caps: true },
  },
  action: {
    label: 'Action',
    sample: 'The quick brown fox jumps over the lazy dog.',
    shortcut: { digit: 2, letter: 'a' },
    format: { spaceBefore: 1, indent: 0, keep: true, firstIndent: 0 },
  },
  character: {
    label: 'Character',
    sample: 'Laurem (O.S.)',
    shortcut: { digit: 3, letter: 'c' },
    format: { spaceBefore: 1, indent: 20, width: 38, caps: true, keep: false },
  },
  parens: {
    label: 'Parenthetical',
    shortLabel: 'Parens',
    sample: '(loremly)',
    shortcut: { digit: 4, letter: 'p' },
    format: { spaceBefore: 0, indent: 16, width: 24, keep: false, firstIndent: -1 },
  },
  dialogue: {
    label: 'Dialogue',
    sample: 'Watch out! The quick brown fox jumps over the lazy dog!',
    shortcut: { digit: 5, letter: 'd' },
    format: { spaceBefore: 0, indent: 10, width: 35, keep: true },
  },
  shot: {
    label: 'Shot',
    sample: 'Close up: Lorem',
    shortcut: { digit: 6, letter: 'h' },
    format: { spaceBefore: 2, indent: 0, keep: false, caps: true },
  },
  transition: {
    label: 'Transition',
    sample: 'Cut to:',
    shortcut: { digit: 7, letter: 't' },
    format: { spaceBefore: 1, indent: 0, width: 56, keep: true, align: 'right', caps: true },
  },
  'start-act': {
    label: 'Start of Act',
    sample: 'Act 2',
    shortcut: { digit: 8, letter: 'n' },
    format: { spaceBefore: 0, indent: 0, keep: true, align: 'center', newPage: true, caps: true, underline: true },
  },
  'end-act': {
    label: 'End of Act',
    sample: 'End of Act 2',
    shortcut: { digit: 9, letter: 'e' },
    format: { spaceBefore: 1, indent: 0, keep: true, align: 'center', caps: true, underline: true },
  },
  dual: { label: 'Dual Dialogue', shortLabel: 'Dual', format: { spaceBefore: 1, indent: 0, keep: true } },
  advert: { label: 'Advert', format: { spaceBefore: 1, indent: 0, keep: true, twoColumn: true } },
  image,
}

const loremSentence =
  'Lorem ipsum dolor sit amet, consectetur adipisicing elit, sed do eiusmod tempor incididunt ut labore et dolore magna aliqua.'
/**
 * Starts with the sentence above, so the long and the short samples open alike.
 */
const loremParagraph = `${loremSentence} Ut enim ad minim veniam, quis nostrud exercitation ullamco laboris nisi ut aliquip ex ea commodo consequat. Duis aute irure dolor in reprehenderit in voluptate velit esse cillum dolore eu fugiat nulla pariatur. Excepteur sint occaecat cupidatat non proident, sunt in culpa qui officia deserunt mollit anim id est laborum.`

/**
 * The level gives the label, both keys and the heading level at once. The format passed in is laid
 * on last and wins: level 4 gets a space of 1 instead of 2, and stays bold with a line height of
 * 1.45.
 */
const heading = (level: 1 | 2 | 3 | 4, format: ElementFormat): ElementDefinition => ({
  label: `Heading ${level}`,
  sample: `Heading ${level}`,
  shortcut: { digit: level, letter: String(level) },
  heading: true,
  format: { spaceBefore: 2, lineHeight: 1.45, bold: true, headingLevel: level, keep: false, ...format },
})

/**
 * Shared by question and answer; the question adds space before it, so that an answer follows
 * closely.
 */
const research: ElementFormat = {
  indent: 1,
  width: 61,
  lineHeight: 1.45,
  paddingTop: 0.5,
  paddingBottom: 0.5,
  border: { left: 'primary' },
}

/**
 * Larger type gets fewer characters to a line, so that it stays within the page's 65: 46 at 1.4
 * comes to 64.4, 54 at 1.2 to 64.8, and the title's 34 at 1.9 to 64.6. List items keep their right
 * edge as they go deeper: indent 3 and width 61 become 6 and 58 one level down. The keys also
 * serve to recognise a prose document, so a kind that screenplays use too would make those count
 * as prose.
 */
export const proseElementTable: Readonly<Record<ProseKind, ElementDefinition>> = {
  general: {
    label: 'Text',
    sample: loremParagraph,
    shortcut: { digit: 0, letter: 'p' },
    format: { spaceBefore: 0.75, lineHeight: 1.45 },
  },
  'heading-1': heading(1, { fontScale: 1.4, width: 46 }),
  'heading-2': heading(2, { fontScale: 1.2, width: 54 }),
  'heading-3': heading(3, {}),
  'heading-4': heading(4, { spaceBefore: 1, italic: true }),
  list: {
    label: 'Bullet List',
    sample: 'Some list item',
    shortcut: { digit: 5, letter: 'l' },
    list: true,
    format: { spaceBefore: 0.1, indent: 3, width: 61, lineHeight: 1.45 },
  },
  'list-numbered': {
    label: 'Numbered List',
    sample: 'Numbered list item',
    shortcut: { digit: 6, letter: 'n' },
    list: true,
    format: { spaceBefore: 0.25, indent: 3, width: 61, lineHeight: 1.45 },
  },
  'list-check': {
    label: 'Checklist',
    sample: 'Checklist item',
    shortcut: { digit: 7, letter: 'c' },
    list: true,
    format: { spaceBefore: 0.25, indent: 3, width: 59, lineHeight: 1.45 },
  },
  quote: {
    label: 'Quote',
    sample: loremSentence,
    shortcut: { digit: 8, letter: 'q' },
    format: { indent: 2, spaceBefore: 1, width: 61, lineHeight: 1.45, paddingTop: 0.5, paddingBottom: 0.5 },
  },
  image,
  title: {
    label: 'Title',
    sample: 'Title',
    format: { spaceBefore: 2, lineHeight: 1.25, fontScale: 1.9, bold: true, width: 34, keep: false },
  },
  footnote: { label: 'Text', sample: loremParagraph, format: { lineHeight: 1.45 } },
  citation: { label: 'Quotation', format: { lineHeight: 1.45 } },
  'research-question': { label: 'Research Question', sample: loremSentence, format: { ...research, spaceBefore: 1 } },
  'research-answer': { label: 'Research Answer', sample: loremSentence, format: research },
  'source-page': { label: 'Source Page', format: { spaceBefore: 1.5, lineHeight: 1.45 } },
  video: { label: 'Video', format: { spaceBefore: 1, fontScale: 0.9, lineHeight: 1.5, keep: true } },
}

/** Both editions' kinds; what any kind is looked up in, whichever edition runs. */
export const elementTables: Readonly<Record<string, ElementDefinition | undefined>> = {
  ...proseElementTable,
  ...screenplayElementTable,
}
