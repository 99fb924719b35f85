/*
 * Shows the user what a re-imported file would change and asks for confirmation. The dialog gets a
 * finished summary as its info and calculates no differences itself; it only turns amounts and
 * revision changes into text. Its two buttons send events, and the one that confirms carries no
 * data, so what is to be imported must be held outside this view.
 */
import type { RevisionChange } from '#domain/history'
import { formatPageLength } from '#domain/layout'
import { event, type Translate, view } from '#page/core'
import { colorLabel, modalTitleId, UiAlert, UiDialogContent } from '#page/kit'
import type { ScriptPart } from '#protocol'
import type { ReImportInfo } from '../re-import'

function revisionText(change: RevisionChange, translate: Translate): string {
  // Each kind returns its own text and there is no default, so under strict type checks a new kind
  // fails to compile until it is given one here. The values in brackets fill %1 and %2 in that
  // order.
  switch (change.kind) {
    case 'name':
      return translate('re-import.renamed', 'Renamed: %1 → %2', [change.from, change.to])
    case 'color':
      // Colors are stored as values that people don't read, so both pass through colorLabel first.
      return translate('re-import.color', 'Color: %1 → %2', [colorLabel(change.from), colorLabel(change.to)])
    case 'added':
      return translate('re-import.revision-added', 'Added: %1', [change.label])
    case 'moved':
      return translate('re-import.revision-moved', 'Moved: %1', [change.label])
    case 'removed':
      return translate('re-import.revision-removed', 'Removed: %1', [change.label])
  }
}

const Heading = ({ text }: { text: string }) => <h3 className="tw:pb-1 tw:font-semibold">{text}</h3>

/** What a file that comes back would change, before it does. */
export const ReImportDialog = view<{ info: ReImportInfo }>(
  'exchange/re-import-dialog',
  ({ info: { fileName, summary, isOlder, revisionChanges } }, { translate }) => {
    // A plain function that gives one table row, called three times below. The length comes in
    // lines and is shown in pages; when formatPageLength returns nothing, the row says 0, so the
    // column is never blank.
    const row = (label: string, { scenes, lines }: ScriptPart) => (
      <tr key={label} className="tw:border-t tw:border-border">
        <th scope="row" className="tw:py-2 tw:text-left tw:font-normal">
          {label}
        </th>
        <td className="tw:text-right tw:tabular-nums">{translate('re-import.scenes', 'Scenes: %1', [scenes])}</td>
        <td className="tw:w-32 tw:text-right tw:tabular-nums">
          {translate('re-import.pages', 'Pages: %1', [formatPageLength(lines)?.trim() ?? '0'])}
        </td>
      </tr>
    )
    // The note about an older version and the list of revisions appear only when they apply, while
    // the three rows of document changes are always there, even with zero scenes.
    return (
      <UiDialogContent
        titleId={modalTitleId}
        title={translate('re-import.title', 'Confirm re-import %1', [fileName])}
        className="tw:max-w-160"
        bodyClassName="tw:flex tw:flex-col tw:gap-4"
        buttons={[
          { label: translate('re-import.cancel', 'Cancel'), event: event('close-modal') },
          { label: translate('re-import.confirm', 'Confirm'), event: event('re-import-fdx/confirm') },
        ]}
      >
        {isOlder && (
          <UiAlert
            role="note"
            title={translate(
              're-import.older',
              'Warning: Some paragraphs are from an older version of Final Draft, so the change summary may be less accurate.',
            )}
          />
        )}
        <section>
          <Heading text={translate('re-import.document', 'Document changes')} />
          <table className="tw:w-full">
            <tbody>
              {row(translate('re-import.deleted', 'Deleted'), summary.deleted)}
              {row(translate('re-import.added', 'Added'), summary.added)}
              {row(translate('re-import.edited', 'Edited'), summary.edited)}
            </tbody>
          </table>
        </section>
        {revisionChanges.length > 0 && (
          <section>
            <Heading text={translate('re-import.revisions', 'Revisions')} />
            <ul>
              {revisionChanges
                .map((change) => revisionText(change, translate))
                .map((text) => (
                  <li key={text}>{text}</li>
                ))}
            </ul>
          </section>
        )}
      </UiDialogContent>
    )
  },
)
