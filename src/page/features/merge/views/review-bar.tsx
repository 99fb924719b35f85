/*
 * Draws the toolbar over the review: names of both drafts, display choices or the way out of a
 * preview, and the cancel and merge buttons. It holds no state of its own; the choices go into
 * shared UI values and flags, and the merge status decides what can be pressed. Its merge button
 * sends 'merge/merge' unconfirmed, which leads to the confirm dialog rather than straight to the
 * merge.
 */
import { documentTitle } from '#domain/document'
import { event, view } from '#page/core'
import { UiDropdown, UiKitButton } from '#page/kit'
import type { MergeLayout } from '../types'

/** How the two drafts are laid beside each other, and what the colours of changes say. */
const ViewChoices = view('merge/view-choices', (_props, { subscribe, translate }) => {
  const layout = subscribe('merge-layout')
  // Colouring by type is the default, so that choice is stored by sending the key without a value,
  // and just 'by-author' is ever written from here.
  const byAuthor = subscribe('ui-value', 'merge-coloring') === 'by-author'
  // The flag is stored in the negative so that deletions show while nobody has touched it; the
  // menu's check mark is therefore its opposite.
  const hidesDeletions = subscribe('ui-flag-open?', 'merge-hide-deletions') === true
  const layouts: Record<MergeLayout, string> = {
    combined: translate('merge.combined', 'Combined'),
    split: translate('merge.side-by-side', 'Side by Side'),
  }
  const type = translate('merge.by-type', 'By Type')
  // The second part of the topic is taken as the draft's id. A draft with an aiEditMode option has
  // its author colouring labelled "By Prompt"; the stored value stays 'by-author' under either
  // label.
  const isByAssistant = subscribe('draft-info', subscribe('topic')[1] ?? '')?.options.aiEditMode !== undefined
  const author = isByAssistant ? translate('merge.by-prompt', 'By Prompt') : translate('merge.by-author', 'By Author')
  // The closed menu shows this name, extended when deletions are visible: "By Type, inline
  // deletions".
  const colors = byAuthor ? author : type
  return (
    <>
      <span className="tw:max-lg:hidden">{translate('merge.view-drafts', 'View drafts')}:</span>
      <UiDropdown
        label={layouts[layout]}
        align="end"
        items={(['combined', 'split'] as const).map((value) => ({
          label: layouts[value],
          radio: true,
          checked: value === layout,
          event: event('set-ui-value', { key: 'merge-preview-layout', value }),
        }))}
      />
      <UiDropdown
        label={hidesDeletions ? colors : translate('merge.with-deletions', '%1, inline deletions', [colors])}
        align="end"
        items={[
          { label: type, radio: true, checked: !byAuthor, event: event('set-ui-value', { key: 'merge-coloring' }) },
          {
            label: author,
            radio: true,
            checked: byAuthor,
            event: event('set-ui-value', { key: 'merge-coloring', value: 'by-author' }),
          },
          { separator: true },
          {
            label: translate('merge.show-deletions', 'Show deletions inline'),
            checked: !hidesDeletions,
            event: event('toggle-ui-flag', { key: 'merge-hide-deletions' }),
          },
        ]}
      />
    </>
  )
})

/** What is merged into what, how it is shown, and the way out in both directions. */
export const ReviewBar = view('merge/review-bar', (_props, { subscribe, translate }) => {
  // The merge button works in 'ready' alone, so it stays disabled while versions are being
  // compared and cannot start a second merge during 'applying'. The display choices wait for
  // 'ready' as well, and are left out on narrow screens.
  const status = subscribe('merge-status')
  const script = subscribe('current-script')
  // While the confirm dialog is asked for, the button that opened it turns quiet and reports
  // itself as expanded.
  const isAsking = subscribe('ui-flag-open?', 'merge-confirm') === true
  return (
    <div className="merge-bar" role="toolbar" aria-label={translate('merge.merge', 'Merge')}>
      <div className="tw:min-w-0">
        {translate('merge.merge', 'Merge')}
        <b className="tw:written tw:truncate">
          {subscribe('merge-copy-name') || translate('merge.branch-copy', 'Branch Copy')}
        </b>
        {script && (
          <>
            {translate('merge.into', 'into')}
            <b className="tw:written tw:truncate">{documentTitle(script, { translate })}</b>
          </>
        )}
      </div>
      <div>
        {subscribe('merge-preview') ? (
          <UiKitButton
            variant="outline"
            size="sm"
            label={translate('merge.close-preview', 'Close Preview')}
            event={event('merge/preview', { open: false })}
          />
        ) : (
          status === 'ready' && !subscribe('narrow-screen?') && <ViewChoices />
        )}
      </div>
      <div className="tw:justify-end">
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('merge.cancel', 'Cancel')}
          event={event('cancel-merge')}
        />
        <UiKitButton
          id="merge-into-main"
          size="sm"
          {...(isAsking && { variant: 'quiet', className: 'tw:bg-primary-wash tw:text-primary-text' })}
          aria-expanded={isAsking}
          label={translate('merge.into-main', 'Merge into Main')}
          loading={status === 'applying'}
          disabled={status !== 'ready'}
          event={event('merge/merge', {})}
        />
      </div>
    </div>
  )
})
