/*
 * Previews an automatic layout change: the present page count against the target, each setting
 * that would change, and the page count afterwards. The dialog and its list of changes both wait
 * for the same layout-suggestions state, so the spinner gives way to the list when the buttons
 * appear. Nothing is altered until apply-layout-suggestions is dispatched.
 */
import { layoutTweaks } from '#domain/layout'
import { keyText, valueAt } from '#domain/paths'
import { event, view } from '#page/core'
import { UiDialogContent, UiIcon } from '#page/kit'
import { paperFormat } from '../live-page/sheet'

interface PagesRowProps {
  label: string
  pages: number
  /**
   * Only adds "/ target" to the text. The difference is measured against the page-target state, so
   * a row without this still shows one.
   */
  target?: number
}

/**
 * Indexed by the sign of the difference plus one: below the target, on it, above it. The order
 * matters.
 */
const colors = ['tw:text-info', 'tw:text-success', 'tw:text-destructive'] as const

/** A number of pages, and by how many it misses the target. */
const PagesRow = view<PagesRowProps>('settings/pages-row', ({ label, pages, target }, context) => {
  // With a target of 120, 118 pages give -2 and the first colour, 120 give 0 and the second, 123
  // give +3 and the third. The minus comes with the number; only the plus is added by hand.
  const difference = pages - context.subscribe('page-target')
  return (
    <div className="tw:flex tw:h-9 tw:items-center tw:gap-2 tw:font-medium tw:tabular-nums">
      <span className="tw:mr-auto">{label}</span>
      {target === undefined ? pages : `${pages} / ${target}`}
      <span className={`tw:w-8 tw:text-right ${colors[Math.sign(difference) + 1]}`}>
        {difference > 0 && '+'}
        {difference}
      </span>
    </div>
  )
})

const Changes = view('settings/changes', (_props, context) => {
  const { subscribe, translate } = context
  const found = subscribe('layout-suggestions')
  const format = paperFormat(context)
  if (!found)
    return (
      <p className="tw:flex tw:h-9 tw:items-center tw:gap-2 tw:text-muted-foreground">
        <UiIcon icon="spinner" className="tw:animate-spin tw:text-primary-text" />
        {translate('auto-adjust.searching', 'Calculating layout suggestions')}
      </p>
    )
  return (
    <>
      {layoutTweaks(format).map(({ path, label, unit }) => {
        // A setting that the format doesn't have counts as 0.
        const current = Number(valueAt(format, path) ?? 0)
        // Suggestions are keyed by the text form of the setting's path, so the lookup must use
        // keyText as well.
        const next = found.suggestions[keyText(path)]
        // Equal values are left out, so below anything that isn't an increase is a decrease.
        if (next === undefined || next === current) return null
        return (
          <div key={label} className="tw:flex tw:h-8 tw:items-center tw:justify-between tw:text-muted-foreground">
            <span>
              {current < next
                ? translate('auto-adjust.increase', 'Increase')
                : translate('auto-adjust.decrease', 'Decrease')}{' '}
              {translate(`auto-adjust.${label}`, label)}
            </span>
            <span className="tw:tabular-nums">
              {current} → {next} {translate(`auto-adjust.unit-${unit}`, unit)}
            </span>
          </div>
        )
      })}
      <PagesRow label={translate('auto-adjust.after', 'Pages after')} pages={found.lastPage + 1} />
    </>
  )
})

/** What would bring the script to its page target, before anything changes. */
export const AutoAdjustDialog = view('settings/auto-adjust-dialog', (_props, { subscribe, translate }) => {
  // Until suggestions exist the dialog gets no buttons, so there is no applying a result that
  // isn't there.
  const ready = subscribe('layout-suggestions') !== undefined
  return (
    <UiDialogContent
      title={translate('auto-adjust.title', 'Auto-adjust layout')}
      buttons={
        ready
          ? [
              {
                variant: 'outline',
                label: translate('dialog.cancel', 'Cancel'),
                event: event('toggle-auto-adjust-layout'),
              },
              {
                label: translate('auto-adjust.apply', 'Adjust layout'),
                event: event('apply-layout-suggestions'),
                'data-autofocus': true,
              },
            ]
          : []
      }
    >
      <PagesRow
        label={translate('auto-adjust.now', 'Pages / Target')}
        pages={(subscribe('worker-layout')?.lastPage ?? subscribe('analysis')?.lastPage ?? 0) + 1}
        target={subscribe('page-target')}
      />
      <Changes />
    </UiDialogContent>
  )
})
