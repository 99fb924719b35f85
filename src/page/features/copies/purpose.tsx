import { view } from '#page/core'

/** What a copy is for, and what it isn't. */
export const CopyPurpose = view('copies/copy-purpose', (_props, { translate }) => (
  <>
    <p>
      {translate('copies.for', 'Branch copies are for')}{' '}
      <b>{translate('copies.for-edits', 'alternate edits you may or may not use')}</b>.{' '}
      {translate('copies.or-snapshot', 'If you want to file a draft of your script, create a Snapshot instead.')}
    </p>
    <p className="tw:mt-2">
      <b>{translate('copies.not-forever', "Don't keep branches going forever")}</b>.{' '}
      {translate(
        'copies.focused',
        'They are temporary workspaces. Keep it focused to a specific task (like an edit pass or scene rewrite) and then merge.',
      )}
    </p>
  </>
))
