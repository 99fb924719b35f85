import { formatIssueTable } from '#domain/format-check'
import { event, view } from '#page/core'
import { UiIcon, UiKitButton, UiShortcutKeys } from '#page/kit'
import { placeOf } from './events'
import { fixKey, nextKey } from './keys'

/** Walks through the script's faults of form, one at a time, with what can be done about each. */
export const FormatCheckPanel = view('format-check/format-check-panel', (_props, { subscribe, translate }) => {
  const state = subscribe('format-check-state')
  if (!state?.active) return null
  const { issues, current, fixing } = state
  const entry = current && formatIssueTable[current.kind]
  return (
    <section
      data-over-text
      aria-label={translate('format-check.title', 'Format Check')}
      className="tw:absolute tw:top-(--tool-row) tw:right-4 tw:z-(--z-bar) tw:w-80 tw:max-w-[calc(100%-2rem)] tw:rounded-lg tw:bg-popover tw:p-3 tw:shadow-tool"
    >
      <header className="tw:flex tw:items-center tw:gap-1">
        <h2 className="tw:font-semibold">{translate('format-check.title', 'Format Check')}</h2>
        <span className="tw:ml-1 tw:flex-1 tw:text-xs tw:text-faint-foreground tw:tabular-nums">
          {translate('format-check.count', '(%1 of %2)', [placeOf(state) + 1, issues.length])}
        </span>
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/caret-up"
          tooltip={translate('format-check.previous', 'Previous issue')}
          event={event('next-format-issue', { backwards: true })}
        />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/caret-down"
          tooltip={translate('format-check.next', 'Next issue')}
          event={event('next-format-issue', {})}
        />
        <UiKitButton
          variant="quiet"
          size="sm"
          icon="phosphor/x"
          tooltip={{ label: translate('format-check.deactivate', 'Deactivate Checker'), side: 'left' }}
          event={event('deactivate-format-check')}
        />
      </header>
      {entry ? (
        <>
          <p role="status" className="tw:flex tw:gap-2 tw:py-3 tw:text-pretty">
            <UiIcon icon="phosphor/warning" size={20} className="tw:shrink-0 tw:text-warn" />
            {translate(`format-check.${current.kind}`, entry.message, current.messageArgs)}
          </p>
          <div className="tw:flex tw:flex-col tw:gap-2">
            {entry.fixes.map(({ id, label, alternative }) => (
              <UiKitButton
                key={id}
                fullWidth
                keepFocus
                variant={alternative ? 'outline' : 'primary'}
                label={translate(id, label)}
                disabled={fixing}
                event={event('format-check-apply-fix', { fixId: id })}
              />
            ))}
            <UiKitButton
              fullWidth
              keepFocus
              variant="outline"
              label={translate('format-check.next', 'Next issue')}
              disabled={fixing}
              event={event('next-format-issue', {})}
            />
          </div>
          <footer
            data-tells-keys
            className="tw:flex tw:items-center tw:gap-4 tw:pt-3 tw:text-xs tw:text-faint-foreground"
          >
            <span className="tw:flex tw:items-center tw:gap-1.5">
              <UiShortcutKeys shortcut={nextKey} /> {translate('format-check.next-hint', 'Next')}
            </span>
            <span className="tw:flex tw:items-center tw:gap-1.5">
              <UiShortcutKeys shortcut={fixKey} /> {translate('format-check.fix-hint', 'Fix')}
            </span>
          </footer>
        </>
      ) : (
        <>
          <p role="status" className="tw:py-3 tw:text-muted-foreground">
            {translate('format-check.none', 'No issues found.')}
          </p>
          <UiKitButton
            fullWidth
            variant="outline"
            label={translate('format-check.close', 'Close Format Check')}
            event={event('deactivate-format-check')}
          />
        </>
      )}
    </section>
  )
})
