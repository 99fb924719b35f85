import type { Id, Time } from '#domain/ids'
import type { Path } from '#domain/paths'

export type Edition = 'velmorapro' | 'quorvel'

export type ScreenplayKind =
  | 'scene'
  | 'action'
  | 'character'
  | 'parens'
  | 'dialogue'
  | 'dual'
  | 'shot'
  | 'transition'
  | 'start-act'
  | 'end-act'
  | 'image'
  | 'advert'

export type ProseKind =
  | 'general'
  | 'heading-1'
  | 'heading-2'
  | 'heading-3'
  | 'heading-4'
  | 'list'
  | 'list-numbered'
  | 'list-check'
  | 'quote'
  | 'image'
  | 'title'
  | 'footnote'
  | 'citation'
  | 'research-question'
  | 'research-answer'
  | 'source-page'
  | 'video'

/** Kinds of paragraphs that stand outside the text; subsystems add theirs. */
export interface EntityKinds {
  'stash-item': true
  'document/note': true
  'outline/beat': true
  'outline/act': true
  'outline/plot': true
  'outline/character': true
  'outline/location': true
}

/** Ids that something points to. A record, so that two people who link something at once both keep theirs. */
export type Links = Readonly<Record<Id, true>>

/** What a paragraph is. Writers may define kinds of their own, so any text can occur. */
export type ElementKind = ScreenplayKind | ProseKind | keyof EntityKinds | (string & {})

/** Marks, inline nodes and change marks of a run of text. A mark that is off has no key. */
export interface Attributes {
  b?: true
  i?: true
  u?: true
  s?: true
  'upper-case'?: true
  highlight?: string
  'text-color'?: string
  link?: string
  'paragraph-link'?: string
  'production-tagging'?: Id
  'fact-id'?: Id
  mention?: Id
  tag?: Id
  'container-ref'?: unknown
  /** Id of the footnote paragraph; its place in the text holds one "*". */
  footnote?: Id
  /** Id of a source, in a footnote; what it is cited with is worked out from that, and its place holds one "*". */
  citation?: Id
  pagebreak?: unknown
  ins?: string | true
  del?: string | true
  'ins-revision'?: string
  'del-revision'?: string
  /** Who said so, or the colour of the revision that another program's file names. */
  'revised-mark'?: string
  /** The number of that revision in the file. It outlasts the mark, and leaves with the text. */
  'fdx-revision'?: string
  'hidden-change'?: true
  [mark: string]: unknown
}

/** `start` counts, `end` does not; both in 16-bit units of the text. */
export interface TextRange {
  start: number
  end: number
  attrs: Attributes
}

/**
 * Text with marks. In its normal form the ranges are sorted, don't overlap, are never empty, and two that touch
 * differ in their attributes; a text without marks has no `ranges`.
 */
export interface RichText {
  text: string
  ranges?: readonly TextRange[]
}

/** How a kind, or one paragraph, is laid out: lengths in lines and characters of the page grid. */
export interface ElementFormat {
  spaceBefore?: number
  spaceAfter?: number
  indent?: number
  width?: number
  firstIndent?: number
  lineHeight?: number
  fontScale?: number
  bold?: boolean
  italic?: boolean
  underline?: boolean
  strikethrough?: boolean
  caps?: boolean
  align?: 'left' | 'center' | 'right'
  /** False where a page may not end: headings, cues, parentheticals. */
  keep?: boolean
  newPage?: boolean
  headingLevel?: number
  paddingTop?: number
  paddingBottom?: number
  border?: { left?: string }
  twoColumn?: boolean
  label?: string
  textColor?: string
  /** Of cues: speech that the same character takes up again is marked (CONT'D). Absent until the writer was asked. */
  autoContd?: boolean
  /** Of cues: no (MORE) and (CONT'D) where a speech runs over the end of a page. */
  noContinuation?: boolean
  /** Of scene headings, as are the next three. */
  numberStyle?: SceneNumberStyle
  numbers?: { prefix?: string; digits?: number }
  numbersOnRight?: boolean
  /** The document's own list; the common one when absent. */
  timesOfDay?: readonly string[]
}

/** Where the letters of a scene between two numbered ones stand: 6, 6A, 7 or 6, A7, 7. */
export type SceneNumberStyle = 'letters-after' | 'letters-before'

export interface PageFormat {
  /** Lines on a page. */
  lines: number
  /** Characters in a line. */
  width: number
  align: 'left' | 'center' | 'right'
  /** Characters between the paper's left edge and the first column. */
  marginLeft: number
  caps?: boolean
  paperSize?: 'letter' | 'a4'
  [setting: string]: unknown
}

export interface DocumentFormat {
  page: PageFormat
  defaultElement: ElementFormat
  elements: Readonly<Record<string, ElementFormat>>
  /** A page may end in the middle of a sentence of action or dialogue. */
  breakMidSentence?: boolean
  /** Set where letters differ in width, so that lines are measured and not counted. */
  typeface?: string
  /** Characters in a line on paper, where lines on screen are only as long as a narrow window is wide. */
  paperWidth?: number
  [setting: string]: unknown
}

/**
 * Anything a document is made of. `id` and `kind` are always there; which other fields are depends on the kind,
 * and an absent one reads as empty. Subsystems add the fields of their kinds by declaration merging.
 */
export interface Paragraph {
  id: Id
  kind: ElementKind
  content?: RichText
  title?: RichText
  /** Own layout, over that of the kind. */
  format?: ElementFormat
  /** Child paragraphs of a container. */
  order?: readonly Id[]
  beats?: readonly Id[]
  /** Of beats: waits beside the acts. Of a schedule's boards: the strips that are on no day. */
  inbox?: boolean | readonly Id[]
  beatId?: Id
  beatHeading?: boolean
  cardId?: Id
  card?: Id
  parentId?: Id
  act?: string
  references?: Links
  alts?: readonly Id[]
  /** Of characters: the name in their cues, where it isn't the title. */
  scriptName?: string
  character?: RichText
  rightCharacter?: RichText
  rightContent?: RichText
  beatIds?: readonly Id[]
  name?: string
  createdAt?: Time
  authorId?: Id
  color?: string
  /** Label of the locked page that begins with this paragraph. */
  lockedPage?: string
  /** Of one whose text isn't in this copy: the lines of paper that it takes where it is. */
  paperLines?: number
  splitFrom?: Id
  sceneNumber?: SceneNumber
  dialogueNumber?: number
  listLevel?: number
  checked?: boolean
  imageKey?: string
  /** Where a picture that came with a text is to be fetched from; it has no key yet. */
  imageSource?: string
  imageSize?: readonly [width: number, height: number]
  /** What stands before it in a Fountain file and not on the page: notes, sections, synopses and cut text. */
  aside?: string
  groupId?: Id
  linkedId?: Id
  ins?: string | true
  del?: string | true
  insRevision?: string
  delRevision?: string
  moved?: true
  changed?: true
  deletionFollows?: true
  [field: string]: unknown
}

/** A number in the form "letters after": A12 is kept as 11A. Nothing but `unreadable` is set where a text was no number. */
export interface SceneNumber {
  /** Absent before scene 1. */
  number?: number
  /** Letters as numbers from 0: A is 0. A negative one is that many small a, which sort before A. */
  suffix?: readonly number[]
  /** The writer put the letters in front. */
  lettersBefore?: boolean
  prefix?: string
  /** Written with at least so many digits. */
  digits?: number
  /** Written as a range, from this number to the one so many later. */
  omittedCount?: number
  /** Written one higher. */
  increment?: boolean
  unreadable?: string
}

export interface Outline {
  beats?: readonly Id[]
  storylines?: readonly Id[]
  characters?: readonly Id[]
  locations?: readonly Id[]
  acts?: readonly Id[]
}

/** What a document is. A script has a text and never lacks a line to write in; the others are made of lists alone. */
export type DocumentKind = 'script' | 'schedule'

/** The data of one draft. Orders hold ids only; every id in them names a paragraph of `paragraphs`. */
export interface Document {
  /** Absent: a script. */
  kind?: DocumentKind
  paragraphs: Readonly<Record<Id, Paragraph>>
  order: readonly Id[]
  stash?: readonly Id[]
  notes?: readonly Id[]
  footnotes?: readonly Id[]
  outline?: Outline
  format?: {
    page?: Partial<PageFormat>
    elements?: Record<string, ElementFormat>
    defaultKind?: ElementKind
    [setting: string]: unknown
  }
  customElements?: Readonly<Record<string, ElementFormat>>
  production?: Readonly<Record<string, readonly Id[]>>
  /** `pages`: the numbers of all pages that were ever locked, in their order. */
  pageLock?: { lockCount?: number; pages?: readonly string[]; [setting: string]: unknown }
  /** How many migration steps the document has had. */
  migration?: number
  [field: string]: unknown
}

/** Whatever holds an open document: the state of the page, a draft record, the server's copy. */
export interface DocumentState {
  document?: Document
}

/** Keys that lead from a `DocumentState` to a list of ids; `mainOrder` unless something else is said. */
export type OrderPath = Path

export const mainOrder: OrderPath = ['document', 'order']
