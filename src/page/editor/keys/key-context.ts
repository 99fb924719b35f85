import type { EditorView } from 'prosemirror-view'
import type { OrderPath, Paragraph } from '#domain/document'
import type { AppDb, Dispatch, Subscribe } from '#page/core'
import type { FieldRegistry } from '../fields/registry'
import type { KeyEvent } from './key-event'

/** Where a key was pressed, and what it can do about it. */
export interface KeyContext {
  db: AppDb
  read: Subscribe
  dispatch: Dispatch
  fields: FieldRegistry
  paragraph: Paragraph
  orderPath: OrderPath
  field: string
  view: EditorView
  key: KeyEvent
  event: KeyboardEvent
}
