/*
 * Builds the context menu of one paragraph and answers the events for opening it and for copying.
 * Opening collects the built-in items, the link item and what features have registered, sorts them
 * by place and hands the list on to 'open-context-menu'. The items change nothing by themselves:
 * choosing one sends the event that it carries. Copying goes through an effect, so the handlers
 * here only return what is to happen.
 */
import { type ElementFormat, mainOrder, type OrderPath, type Paragraph, paragraphById } from '#domain/document'
import { equal } from '#domain/equal'
import type { Id } from '#domain/ids'
import { keyText } from '#domain/paths'
import { type ContextMenuItem, defineEffects, defineEvents, type EventContext, event, topicPath } from '#page/core'
import { copyText } from '#page/kit'
import { elementIcon, elementName } from './element-names'
import { noteElements } from './element-picker'
import { isNoteOrder, togglePageBreak } from './elements'

/** What a feature adds to the menu of every paragraph. */
export interface ParagraphMenuEntry {
  /** Lower numbers stand higher. */
  place: number
  /** Changes nothing in the text, so that those who only read have it, too. */
  forReaders?: true
  /**
   * Asked anew whenever the menu is built; undefined leaves the entry out for this paragraph.
   */
  item: (context: EventContext, paragraph: Paragraph, orderPath: OrderPath) => ContextMenuItem | undefined
}

declare module '#page/core' {
  interface Registries {
    /**
     * The names only keep entries apart; their order in the menu comes from `place`.
     */
    paragraphMenu: Record<string, ParagraphMenuEntry>
  }
  interface Effects {
    copyText: string
  }
  interface Events {
    /** The menu of one paragraph, at the pointer or under its glyph in the margin. */
    'paragraph-context-menu-open': {
      position: readonly [x: number, y: number]
      upward?: boolean
      paragraphId: Id
      /**
       * Left out, it means the main order of the document.
       */
      orderPath?: OrderPath
    }
    'copy-paragraph-link': { paragraphId: Id }
    'copy-text': { text: string }
  }
}

/** Alt changes the letter on some keyboards, so the key counts by its place. */
export const marginsKey = { mod: true, alt: true, keyCode: 70, keyLabel: 'f' }
/**
 * Shown for making and for breaking a dual. The two items ask for different kinds of paragraph, so
 * they are never in one menu together.
 */
const dualKey = { mod: true, alt: true, keyLabel: 'u' }

type Formatted = 'align' | 'spaceBefore' | 'lineHeight'

/** Recorded as it stood on the paragraph itself, so that undoing it brings back what the element's format says. */
function formatItem(
  { read }: EventContext,
  paragraph: Paragraph,
  field: Formatted,
  value: ElementFormat[Formatted],
  label: string,
): ContextMenuItem {
  // The path to a single field serves as the key, so that the change names no other part of the
  // format.
  const key = keyText(['format', field])
  // This is the format in effect, which may come from the element. Where no line height is set, 1
  // counts as chosen; for the other two fields, nothing is checked.
  const current = read('paragraph-format', paragraph.id)[field] ?? (field === 'lineHeight' ? 1 : undefined)
  // The value in effect carries no event, so choosing it again records no change. If the element
  // gives a line height of 1.5 and the paragraph has none of its own, choosing 2 records undefined
  // as the old value and 2 as the new one.
  return {
    label,
    checked: current === value,
    radio: true,
    ...(current !== value && {
      event: event('set-fields', {
        id: paragraph.id,
        old: { [key]: paragraph.format?.[field] },
        new: { [key]: value },
      }),
    }),
  } as ContextMenuItem
}

export function formatMenu(context: EventContext, paragraph: Paragraph): ContextMenuItem {
  const { translate } = context
  // Only exactly 1 takes the singular: 0 gives '0 lines', 1 gives '1 line' and 1.5 gives '1½
  // lines'.
  const lines = (count: number) =>
    `${count === 1.5 ? '1½' : count} ${count === 1 ? translate('editor.line', 'line') : translate('editor.lines', 'lines')}`
  // Makes a submenu for one field, in which each value is paired with its label.
  const choices = (
    label: string,
    field: Formatted,
    values: readonly (readonly [ElementFormat[Formatted], string])[],
  ) => ({
    label,
    items: values.map(([value, text]) => formatItem(context, paragraph, field, value, text)),
  })
  return {
    label: translate('editor.formatting', 'Formatting'),
    icon: 'phosphor/paragraph',
    items: [
      ...(context.db.appId === 'quorvel'
        ? []
        : [
            {
              label: translate('editor.margins', 'Margins'),
              shortcut: marginsKey,
              event: event('show-paragraph-margins', { paragraphId: paragraph.id }),
            } satisfies ContextMenuItem,
          ]),
      choices(translate('editor.alignment', 'Alignment'), 'align', [
        ['left', translate('editor.left', 'Left')],
        ['center', translate('editor.center', 'Center')],
        ['right', translate('editor.right', 'Right')],
      ]),
      choices(
        translate('editor.spacing-before', 'Spacing before'),
        'spaceBefore',
        [0, 1, 1.5, 2].map((count) => [count, lines(count)] as const),
      ),
      choices(
        translate('editor.line-height', 'Line height'),
        'lineHeight',
        [1, 1.25, 1.5, 1.75, 2].map((height) => [height, String(height)] as const),
      ),
    ],
  }
}

function elementMenu(
  { db, read, translate }: EventContext,
  { id, kind }: Paragraph,
  orderPath: OrderPath,
): ContextMenuItem {
  // Text of a note gets the shorter choice of note elements, the rest what the document offers.
  // The present kind is only marked by colour and can still be chosen, and a shortcut is shown
  // just for elements that have a digit.
  return {
    label: translate('editor.change-element', 'Change element'),
    icon: elementIcon(kind),
    items: (isNoteOrder(db, orderPath) ? noteElements : read('document-elements')).map((element) => ({
      label: elementName(element, translate),
      icon: elementIcon(element.kind),
      ...(element.digit && { shortcut: { mod: true, key: String(element.digit) } }),
      ...(element.kind === kind && { className: 'tw:[&>svg]:text-mark' }),
      event: event('change-element', { paragraphId: id, orderPath, kind: element.kind }),
    })),
  }
}

/** Names that stand in one cue only, by mistake or for fun, needn't be offered for ever. */
function completionItem({ db, read, translate }: EventContext, { id }: Paragraph): ContextMenuItem | undefined {
  // Until the analysis knows a cue name for this paragraph, there is nothing to hide or offer
  // again, and the item is left out. Both labels send the same event, which toggles.
  const name = db.ui.analysis?.paragraphs.get(id)?.cue?.name
  if (!name) return undefined
  return {
    label: read('hidden-completions').has(name)
      ? translate('editor.autocomplete-again', 'Autocomplete again')
      : translate('editor.do-not-autocomplete', 'Do not autocomplete'),
    icon: 'phosphor/text-aa',
    event: event('toggle-autocomplete', { paragraphId: id }),
  }
}

export const pageBreakKey = { mod: true, key: 'Enter' }

/**
 * Behind the last built-in item, at 130; an entry of a feature with a higher place comes after the
 * link.
 */
const linkPlace = 140

function paragraphContextMenu(
  context: EventContext,
  orderPath: OrderPath,
  paragraphId: Id,
): readonly ContextMenuItem[] {
  // A missing or deleted paragraph gives an empty list, and then no menu opens at all.
  const paragraph = paragraphById(context.db, paragraphId)
  if (!paragraph || paragraph.del) return []
  const { translate } = context
  // Items that don't apply stay in the list as false or undefined until the end. An 'action'
  // paragraph in the main order, for instance, keeps places 10, 30, 35 and 40.
  const own: [place: number, item: ContextMenuItem | undefined | false][] = [
    [10, elementMenu(context, paragraph, orderPath)],
    [30, formatMenu(context, paragraph)],
    [
      35,
      equal(orderPath, mainOrder) && {
        label: paragraph.format?.newPage
          ? translate('editor.remove-page-break', 'Remove page break')
          : translate('editor.page-break', 'Begin on a new page'),
        shortcut: pageBreakKey,
        icon: 'phosphor/arrow-line-down',
        event: togglePageBreak(paragraph),
      },
    ],
    [40, { separator: true }],
    [
      110,
      paragraph.kind === 'character' && {
        label: translate('editor.make-dual', 'Make dual'),
        shortcut: dualKey,
        icon: 'phosphor/columns',
        event: event('create-dual-dialogue', { paragraphId, orderPath }),
      },
    ],
    [
      120,
      paragraph.kind === 'dual' && {
        label: translate('editor.break-dual', 'Break dual'),
        shortcut: dualKey,
        icon: 'phosphor/columns',
        event: event('break-dual', { paragraphId, orderPath }),
      },
    ],
    [130, paragraph.kind === 'character' && completionItem(context, paragraph)],
  ]
  // Kept apart from the items above, because those who can't edit get it as well.
  const link: ContextMenuItem = {
    label: translate('editor.copy-link', 'Copy link'),
    icon: 'phosphor/link-simple',
    event: event('copy-paragraph-link', { paragraphId }),
  }
  const canEdit = context.read('can-edit-topic?')
  // Filtered before `item` is called, so entries for editing aren't even built for readers.
  const others = Object.values(context.registry('paragraphMenu'))
    .filter(({ forReaders }) => canEdit || forReaders)
    .map(({ place, item }): (typeof own)[number] => [place, item(context, paragraph, orderPath)])
  // Sorting is stable: at equal places built-in items come first, then the link, then the entries
  // of features in the order of the registry. The false and undefined ones drop out last.
  return [...(canEdit ? own : []), [linkPlace, link] as const, ...others]
    .sort(([a], [b]) => a - b)
    .flatMap(([, item]) => item || [])
}

export const events = defineEvents({
  'paragraph-context-menu-open': (context, { position, upward, paragraphId, orderPath }) => {
    // Returning undefined for an empty list keeps an empty menu from being shown.
    const items = paragraphContextMenu(context, orderPath ?? ['document', 'order'], paragraphId)
    return items.length
      ? { dispatch: [event('open-context-menu', { position, items, ...(upward !== undefined && { upward }) })] }
      : undefined
  },
  'copy-paragraph-link': ({ db, translate }, { paragraphId }) => ({
    copyText: `${location.origin}${topicPath(db.topic)}?paragraph-id=${paragraphId}`,
    dispatch: [
      event('add-toast', {
        kind: 'success',
        text: translate('editor.link-copied', 'Link copied'),
        duration: 2000,
        bubble: true,
      }),
    ],
  }),
  'copy-text': (_context, { text }) => ({ copyText: text }),
})

export const effects = defineEffects({
  // The result is discarded, so nothing waits for the clipboard; the toast for a copied link is
  // dispatched regardless.
  copyText: (_system, text) => void copyText(text),
})
