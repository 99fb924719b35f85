import { type HTMLAttributes, type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { createPortal, flushSync } from 'react-dom'
import {
  type Edition,
  emptyRichText,
  hasColumns,
  mainOrder,
  type OrderPath,
  type RichText,
  richTextOf,
} from '#domain/document'
import type { Id } from '#domain/ids'
import { type Dispatch, event, type Subscribe, setting, type ViewContext, view } from '#page/core'
import { pasteIntoField, pasteIntoText } from '../clipboard/paste'
import { FieldEditor, type FieldOptions } from '../fields/field-editor'
import type { PageGap as OpenGap } from '../fields/layout-plugin'
import { blockInput } from '../keys/block-input'
import { composingNotice } from '../keys/composing'
import { onParagraphKey } from '../keys/paragraph-keys'
import { type TextKeys, textKey } from '../keys/rich-input-keys'
import { signature } from '../state/content'
import { elementName } from '../state/element-names'
import { shownDocument } from '../state/section-focus'
import { completionOptionId } from './completion-list'
import { pickerOptionId } from './element-picker'
import { fieldLines } from './field-lines'
import { gapHeight, PageGap, PageGapContent } from './page-gap'
import { StaticText } from './static-text'

export interface ParagraphFieldProps {
  paragraphId: Id
  orderPath?: OrderPath
  field?: string
  readOnly?: boolean
  /** Never an editor, whoever has the caret. */
  isStatic?: boolean
  /** Off the sheet: lines end where the box does. */
  free?: 'line' | 'lines'
  /** In place of the element's name, for those who don't see the field. */
  label?: string
  /** In place of the sheet's own; taken when the caret comes. */
  keys?: TextKeys
}

const typesText = /^(S-)?(.|Num|Space)$/u

const typingRulesOf = (read: Subscribe, edition: Edition) => ({
  capitalize: read('user-setting', setting('editor', 'autoCapitalizeDisabled')) !== true,
  smartQuotes: edition === 'quorvel' && read('user-setting', setting('editor', 'smartQuotes')) === true,
})

/** What ties a field's editor to its paragraph in the document. */
function fieldOptions(
  context: ViewContext,
  { paragraphId, orderPath = mainOrder, field = 'content', readOnly, free, keys }: ParagraphFieldProps,
  onGaps: (gaps: readonly OpenGap[]) => void,
): FieldOptions {
  const { system, appId } = context
  const paragraph = () => system.db.document?.paragraphs[paragraphId]
  const { fields } = system.components
  const dispatch: Dispatch = (event) => {
    fields.flush()
    system.dispatch(event)
  }
  return {
    field,
    docKind: orderPath.at(-1) === 'footnotes' ? 'footnote' : 'document',
    edition: appId,
    readOnly,
    ...typingRulesOf(system.read, appId),
    // The page underlines what is misspelled, names and learnt words known; the browser would do so once more.
    spellcheck: false,
    multiLine: free === 'lines' || hasColumns(paragraph() ?? { kind: '' }),
    content: (paragraph() && richTextOf(paragraph()!, field)) ?? emptyRichText,
    ...(!free && {
      layout: (content: RichText) => {
        const now = paragraph()
        return now ? fieldLines(system.read, now, field, content) : { lines: [content.text], pageBreaks: [] }
      },
    }),
    signature: () => signature(system.db),
    gapHeight: (pageBreak) => gapHeight(pageBreak, system.read('condensed-pages?')),
    onGaps,
    onChange: ({ textOps, before, selection, linesChanged }) =>
      fields.queue(
        paragraphId,
        field,
        event('change-content', { id: paragraphId, field, orderPath, textOps, before, selection }),
        linesChanged,
      ),
    onSelect: (selection) =>
      dispatch(event('paragraph-selection-changed', { paragraphId, orderPath, field, ...selection })),
    onKey: (name, key, editorView, event) => {
      // What a key does depends on the text before it, and the last letters may still be on their way.
      if (!typesText.test(name)) {
        fields.flush()
        system.flush()
      }
      const pressedIn = paragraph()
      if (!pressedIn) return 'key-not-handled'
      const { db } = system
      const editor = keys && fields.editor(paragraphId, field)
      if (editor) return textKey(name, editor, keys)
      const answer = onParagraphKey(name, {
        db: shownDocument(db),
        read: system.read,
        dispatch,
        fields,
        paragraph: pressedIn,
        orderPath,
        field,
        view: editorView,
        key,
        event,
      })
      // The next letter may come before the page draws again; it belongs where this key has put the caret.
      if (answer === 'key-handled') flushSync(() => system.flush())
      return answer
    },
    onPaste: (editorView, event) => {
      const isPasted = keys
        ? pasteIntoText(editorView, event, free === 'lines')
        : pasteIntoField(system, { paragraphId, orderPath, field }, editorView, event)
      // Whoever types on does so behind what was pasted; and a long text is laid out before any of it is drawn.
      if (isPasted) flushSync(() => system.flush())
      return isPasted
    },
    plugins: () => [blockInput(system), composingNotice(system.dispatch, paragraphId)],
    onError: (error) => dispatch(event('report-error', { kind: 'PM-dispatch-transaction', error })),
    onLost: (error, text) => dispatch(event('field-edit-lost', { kind: 'PM-dispatch-transaction', error, text })),
  }
}

/** What is told of a field to those who don't see it: its element, and the entry on show in an open list. */
function spoken(
  { subscribe, translate }: ViewContext,
  { paragraphId, label }: ParagraphFieldProps,
): Pick<FieldOptions, 'label' | 'activeOption'> {
  const kind = subscribe('paragraph-kind', paragraphId) ?? 'action'
  const picker = subscribe('element-picker-state')
  const completion = subscribe('completion', paragraphId)
  return {
    label: label ?? elementName(subscribe('element-entry', kind), translate),
    activeOption:
      picker?.paragraphId === paragraphId
        ? pickerOptionId(picker.choice ?? kind)
        : completion && completionOptionId(paragraphId, completion.index),
  }
}

const EditedText = view<ParagraphFieldProps>('editor/edited-text', (props, context) => {
  const { paragraphId, field = 'content' } = props
  const element = useRef<HTMLDivElement>(null)
  const editor = useRef<FieldEditor>(undefined)
  const [gaps, setGaps] = useState<readonly OpenGap[]>([])
  const { pageBreaks } = context.subscribe('paragraph-analysis', paragraphId) ?? {}
  const format = context.subscribe('paragraph-format', paragraphId)
  const decorations = context.subscribe('text-decorations', paragraphId, field)
  const { label, activeOption } = spoken(context, props)
  const { capitalize, smartQuotes } = typingRulesOf(context.subscribe, context.appId)

  useLayoutEffect(() => {
    const created = new FieldEditor(element.current!, fieldOptions(context, props, setGaps))
    editor.current = created
    const unmount = context.system.components.fields.mount(paragraphId, field, created)
    return () => {
      unmount()
      created.destroy()
    }
  }, [paragraphId, field])
  const before = context.subscribe('text-before', paragraphId)
  useLayoutEffect(() => editor.current?.layOut(), [pageBreaks, format, before])
  useLayoutEffect(() => editor.current?.decorate(decorations), [decorations])
  useLayoutEffect(
    () => editor.current?.update({ readOnly: props.readOnly, label, activeOption, capitalize, smartQuotes }),
    [props.readOnly, label, activeOption, capitalize, smartQuotes],
  )

  return (
    <>
      <div ref={element} />
      {gaps.map(({ element: gap, pageBreak }) =>
        createPortal(<PageGapContent pageBreak={pageBreak} />, gap, `page ${pageBreak.page}`),
      )}
    </>
  )
})

const headingLevels: Readonly<Record<string, number>> = {
  'start-act': 2,
  scene: 3,
  'heading-1': 2,
  'heading-2': 3,
  'heading-3': 4,
  'heading-4': 5,
}

/** On the sheet an element is told by where it stands. By ear it has its name, and one goes from heading to heading. */
function spokenAs({ subscribe, translate }: ViewContext, kind: string): HTMLAttributes<HTMLElement> {
  const level = headingLevels[kind]
  return level === undefined
    ? { role: 'paragraph', 'aria-roledescription': elementName(subscribe('element-entry', kind), translate) }
    : { role: 'heading', 'aria-level': level }
}

const ReadText = view<ParagraphFieldProps>('editor/read-text', ({ paragraphId, field = 'content', free }, context) => {
  const { subscribe } = context
  const paragraph = subscribe('paragraph-by-id', paragraphId)
  // Read for its own sake: the lines may have moved although the text is the same.
  subscribe('paragraph-analysis', paragraphId)
  const content = (paragraph && richTextOf(paragraph, field)) ?? emptyRichText
  return (
    <StaticText
      content={content}
      {...(paragraph && !free && fieldLines(subscribe, paragraph, field, content))}
      decorations={subscribe('text-decorations', paragraphId, field)}
      spoken={paragraph && !free ? spokenAs(context, paragraph.kind) : undefined}
      pageGap={(pageBreak): ReactNode => <PageGap key={`page ${pageBreak.page}`} pageBreak={pageBreak} />}
    />
  )
})

/** The text of one field: an editor where the caret is, plain elements everywhere else. */
export const ParagraphField = view<ParagraphFieldProps>('editor/paragraph-field', (props, { subscribe }) => {
  const { paragraphId, field = 'content', isStatic } = props
  return !isStatic && subscribe('field-focused?', paragraphId, field) ? (
    <EditedText {...props} />
  ) : (
    <ReadText {...props} />
  )
})
