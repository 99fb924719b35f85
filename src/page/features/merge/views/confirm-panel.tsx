/*
 * Renders the dialog that stands between the merge button and the merge itself. The counts in
 * 'merge-summary' and the open threads decide which parts appear: the method choice, a note that
 * nothing is pending, a request to decide on conflicts, or a comment checkbox. Nothing is kept
 * here; the checkboxes and radio group write to shared UI flags and values under their keys, and
 * the confirm button sends 'merge/merge' with confirmed set. Since the counts are subscriptions,
 * the dialog rewrites itself as decisions are made beside it.
 */
import { useLayoutEffect, useRef } from 'react'
import { event, view } from '#page/core'
import { cn, UiBoundCheckbox, UiIcon, UiKitButton, UiRadioGroup } from '#page/kit'
import { SectionEntry } from './review-panel'
import { sectionName } from './section-names'

/**
 * Lists the sections that still have something open, as buttons that lead there. The review's
 * first section counts as the script and is shown under the copy's name instead of a section name.
 */
const OpenSections = view('merge/open-sections', (_props, context) => {
  const { subscribe, translate, dispatch } = context
  const selected = subscribe('merge-section')?.key
  const script = subscribe('merge-review')?.sections[0].key
  // Conflicts and other open changes are added up for the label, so 2 conflicts and 3 others read
  // as "5 unresolved".
  return subscribe('merge-summary').open.map(({ section, conflicts, others }) => {
    const isScript = section.key === script
    const { icon, name, isOurs } = isScript
      ? { icon: 'phosphor/git-branch' as const, name: translate('merge.branch-copy', 'Branch Copy'), isOurs: true }
      : sectionName(context, section)
    return (
      <button
        key={section.key}
        type="button"
        className="merge-unresolved"
        aria-current={section.key === selected || undefined}
        onClick={() => dispatch(event('merge/open-section', isScript ? {} : { key: section.key }))}
      >
        <UiIcon icon={icon} />
        <span className={cn('tw:truncate', !isOurs && 'tw:written')}>{name}</span>
        <span className="merge-said">{translate('merge.count-unresolved', '%1 unresolved', [conflicts + others])}</span>
      </button>
    )
  })
})

/** Asks what becomes of the changes that nobody decided on, then merges. It stays open while one goes on deciding. */
export const ConfirmPanel = view('merge/confirm-panel', (_props, { subscribe, translate, dispatch }) => {
  // The section has tabIndex -1 so that it can take focus from code. Focusing it once on mount
  // lets its Escape handler receive keys at once; the empty dependency list keeps later renders
  // from pulling focus back.
  const panel = useRef<HTMLElement>(null)
  useLayoutEffect(() => panel.current?.focus(), [])
  const { conflicts, others, open } = subscribe('merge-summary')
  const sections = subscribe('merge-review')?.sections ?? []
  // Sections that were added or removed in one piece stay listed here even when they are decided
  // on.
  const whole = sections.filter(({ kind }) => kind !== 'change')
  // Undefined once the script has nothing open, which the confirm button reads as 0 conflicts.
  const script = open.find(({ section }) => section.key === sections[0]?.key)
  // Conflicts left in the script block the confirm button unless this flag is set: with 2 of them
  // and the flag off, it is disabled. Conflicts in other sections do not block it.
  const keepsConflicts = subscribe('ui-flag-open?', 'merge-keep-conflicts') === true
  const threads = subscribe('merge-open-threads') ?? 0
  // Open comment threads count too, so a single thread with every change decided still gives the
  // "unresolved items" title.
  const isOpen = conflicts + others + threads > 0
  return (
    <section
      ref={panel}
      role="dialog"
      tabIndex={-1}
      aria-labelledby="merge-confirm-title"
      className="merge-confirm"
      onKeyDown={(keyboardEvent) => {
        // An Escape that something inside has already handled must not close the dialog as well.
        // One that is handled here is stopped, so that handlers further up do not act on it too.
        if (keyboardEvent.key !== 'Escape' || keyboardEvent.defaultPrevented) return
        keyboardEvent.stopPropagation()
        dispatch(event('close-merge-confirm'))
      }}
    >
      <h2 id="merge-confirm-title">
        {isOpen
          ? translate('merge.unresolved-items', 'You have unresolved items')
          : translate('merge.confirm-question', 'Confirm merge?')}
      </h2>
      {others > 0 && (
        <>
          <p>{translate('merge.choose-method', 'Choose your resolution method')}</p>
          <OpenSections />
          <div className="tw:grid tw:gap-2 tw:px-4 tw:py-3">
            <UiRadioGroup
              valueKey="merge-method"
              defaultValue="accept"
              className="tw:flex-row tw:gap-6"
              aria-label={translate('merge.choose-method', 'Choose your resolution method')}
              items={[
                { value: 'accept', label: translate('merge.accept', 'Accept') },
                { value: 'drop', label: translate('merge.reject', 'Reject') },
              ]}
            />
            {conflicts > 0 && (
              <UiBoundCheckbox
                flagKey="merge-keep-conflicts"
                label={translate('merge.keep-conflicts', 'Keep conflicts as alternates')}
              />
            )}
          </div>
        </>
      )}
      {!isOpen && (
        <p className="merge-all-decided">
          <UiIcon icon="phosphor/check" />
          {translate('merge.all-decided', 'No conflicts or pending decisions.')}
        </p>
      )}
      {others === 0 && conflicts > 0 && (
        <p>{translate('merge.decide-conflicts', 'Decide on each conflict in the script, then merge.')}</p>
      )}
      {whole.length > 0 && (
        <div className="merge-whole-sections">
          {whole.map((section) => (
            <SectionEntry key={section.key} section={section} />
          ))}
        </div>
      )}
      {threads > 0 && (
        <div className="merge-comments">
          <UiBoundCheckbox
            flagKey="merge-resolve-comments"
            label={translate('merge.resolve-comments', 'Resolve comments?')}
            description={
              threads === 1
                ? translate('merge.open-comment', '1 unresolved comment')
                : translate('merge.open-comments', '%1 unresolved comments', [threads])
            }
          />
        </div>
      )}
      <footer>
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('merge.preview', 'Preview Merge')}
          event={event('merge/preview', { open: true })}
        />
        <UiKitButton
          size="sm"
          label={translate('merge.confirm', 'Confirm Merge')}
          disabled={(script?.conflicts ?? 0) > 0 && !keepsConflicts}
          loading={subscribe('merge-status') === 'applying'}
          event={event('merge/merge', { confirmed: true })}
        />
      </footer>
    </section>
  )
})
