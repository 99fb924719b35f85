/*
 * Offers a checkbox for each extra part that a text export can include. textSections tells which
 * parts the document has, optionOf maps each to its export option, and a tick sends that one
 * option as a change-export-options event. Without a document only the hint shows.
 */
import { type TextSection, textSections } from '#domain/exchange'
import { event, view } from '#page/core'
import { UiCheckbox } from '#page/kit'
import type { ExportOptions } from '../types'

/**
 * Written with satisfies, so that a section without an option, or a misspelled option, fails to
 * compile, while the exact names remain known for reading and writing the options below.
 */
const optionOf = {
  outline: 'includeOutline',
  notes: 'includeNotes',
  stash: 'includeStash',
} as const satisfies Record<TextSection, keyof ExportOptions>

/** What a text file may hold beside the script: only what there is. */
export const TextOptions = view('exchange/text-options', (_props, { subscribe, dispatch, translate }) => {
  const options = subscribe('export-options')
  const document = subscribe('document')
  const labels: Record<TextSection, string> = {
    outline: translate('export.include-outline', 'Include outline'),
    notes: translate('export.include-notes', 'Include notes'),
    stash: translate('export.include-stash', 'Include stash'),
  }
  return (
    <>
      <p className="tw:text-muted-foreground">
        {translate('export.text-hint', 'A plain text file that other writing programs read, and people too.')}
      </p>
      {document &&
        textSections(document).map((section) => (
          <UiCheckbox
            key={section}
            label={labels[section]}
            checked={options[optionOf[section]] === true}
            onChange={(checked) => dispatch(event('change-export-options', { [optionOf[section]]: checked }))}
          />
        ))}
    </>
  )
})
