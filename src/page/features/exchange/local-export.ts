/*
 * Builds the message that has the desktop program print a PDF. It gathers the open document, its
 * settings and the export options from the page's state and encodes them into one content string,
 * with no request to the server.
 */
import { usualSpeechColor } from '#domain/document'
import { type EffectsMap, type EventContext, event, set } from '#page/core'
import { encode } from '#protocol'
import { exportRequest } from './request'
import type { ExportOptions } from './types'

/** The desktop program prints what is open, also where the server can't be reached. */
export function localPdf(context: EventContext, options: ExportOptions): EffectsMap {
  const { db, read } = context
  // The name goes beside the content, the rest of the request goes into it as options.
  const { name, ...request } = exportRequest(context, options)
  const { id = '', title = '', subtitle, writtenBy } = read('current-script') ?? {}
  const draft = read('draft-info', read('current-draft-id') ?? '')
  const colors = read('character-colors')
  // Speakers without a colour of their own get the usual one.
  const highlightedCharacters = Object.fromEntries(
    Array.from(read('highlighted-characters'), (speaker) => [speaker, colors.get(speaker) ?? usualSpeechColor]),
  )
  // The dialog closes along with the message, without waiting for the print.
  return {
    dbUpdates: [set(['ui', 'exporting'], false)],
    nativeBridge: [
      [
        'print-pdf',
        {
          name,
          content: encode({
            document: db.document,
            edition: db.appId,
            script: { id, title, subtitle, writtenBy },
            settings: read('draft-settings'),
            options: request,
            highlightedCharacters,
            draft: { description: draft?.name },
          }),
        },
      ],
    ],
    dispatch: [event('open-export-dialog', { close: true })],
  }
}
