import type { Id } from '#domain/ids'
import { event, view } from '#page/core'
import {
  cn,
  Ledger,
  LedgerLink,
  LedgerTitle,
  StepButtons,
  UiDropdown,
  UiKitButton,
  UiTabs,
  UiWindowDialog,
} from '#page/kit'
import { DaySelect, dateText, Eighths } from '../schedule'
import { Pages } from './pages'
import { Toolbox } from './toolbox'

const Templates = view('production/call-sheet-templates', (_props, { subscribe, dispatch, translate }) => {
  const { tab, dayId } = subscribe('call-sheet-state') ?? {}
  const shown = subscribe('shown-call-sheet-template')
  const templates = subscribe('offered-call-sheet-templates', tab === 'days' ? dayId : undefined)
  const choose = (templateId: Id | undefined) => dispatch(event('call-sheet-switch', { templateId }))
  return (
    <>
      {templates.length === 0 && (
        <LedgerLink
          written={translate('call-sheet.usual-page', 'Standard')}
          current={shown === undefined}
          onClick={() => choose(undefined)}
        />
      )}
      {templates.map(({ id, title }) => (
        <LedgerLink key={id} written={title} current={id === shown?.id} onClick={() => choose(id)} />
      ))}
    </>
  )
})

const Side = view('production/call-sheet-side', (_props, { subscribe, dispatch, translate }) => {
  const { tab, dayId } = subscribe('call-sheet-state') ?? {}
  const boardId = subscribe('current-board-id')
  const board = boardId === undefined ? undefined : subscribe('board-index', boardId)
  return (
    <aside className="tw:flex tw:w-50 tw:shrink-0 tw:flex-col tw:phone:hidden">
      <UiTabs
        aria-label={translate('call-sheet.what', 'Days and templates')}
        className="tw:h-(--tool-row) tw:shrink-0 tw:px-3"
        value={tab}
        onChange={(value) => dispatch(event('call-sheet-switch', { tab: value }))}
        items={[
          { value: 'days', label: translate('call-sheet.days', 'Days') },
          { value: 'templates', label: translate('call-sheet.templates', 'Templates') },
        ]}
      />
      <Ledger className="tw:min-h-0 tw:flex-1 tw:overflow-y-auto">
        {tab === 'days' &&
          board?.dayIds.map((id) => {
            const { number, date, eighths } = board.days[id]!
            return (
              <LedgerLink
                key={id}
                first={number}
                written={
                  <span className="tw:font-ui tw:text-sm">
                    {date === undefined ? translate('schedule.day', 'Day %1', [number]) : dateText(date, 'thisYear')}
                  </span>
                }
                measure={<Eighths eighths={eighths} />}
                current={id === dayId}
                onClick={() => dispatch(event('call-sheet-open-request', { dayId: id }))}
              />
            )
          })}
        {tab === 'templates' && <Templates />}
      </Ledger>
      {tab === 'days' && (
        <Ledger className="tw:max-h-2/5 tw:shrink-0 tw:overflow-y-auto tw:border-t tw:border-border">
          <LedgerTitle first>{translate('call-sheet.template', 'Template')}</LedgerTitle>
          <Templates />
        </Ledger>
      )}
    </aside>
  )
})

/** One of the board's days, and those beside it. */
const DaySelector = view('production/call-sheet-day-selector', (_props, { subscribe, dispatch, translate }) => {
  const { dayId } = subscribe('call-sheet-state') ?? {}
  const boardId = subscribe('current-board-id')
  const board = boardId === undefined ? undefined : subscribe('board-index', boardId)
  const ids = board?.dayIds ?? []
  const at = ids.indexOf(dayId ?? '')
  const open = (id: Id | undefined) =>
    id !== undefined && id !== dayId && dispatch(event('call-sheet-open-request', { dayId: id }))
  const beside = (by: 1 | -1, tooltip: string) => {
    const id = at < 0 ? undefined : ids[at + by]
    return { tooltip, disabled: id === undefined, onClick: () => open(id) }
  }
  return (
    <>
      <DaySelect size="sm" className="tw:w-36" dayId={dayId} onChange={open} />
      <StepButtons
        className="tw:phone:hidden"
        back={beside(-1, translate('call-sheet.previous', 'Previous'))}
        forth={beside(1, translate('call-sheet.next', 'Next'))}
      />
    </>
  )
})

const TemplateTools = view('production/call-sheet-template-tools', (_props, { subscribe, translate }) => {
  const templateId = subscribe('shown-call-sheet-template')?.id
  const disabled = templateId === undefined || !subscribe('can-edit-topic?')
  return (
    <>
      <UiKitButton
        variant="quiet"
        size="sm"
        label={translate('call-sheet.rename', 'Rename')}
        disabled={disabled}
        event={templateId === undefined ? undefined : event('rename-call-sheet-template-prompt', { templateId })}
      />
      <UiKitButton
        variant="quiet"
        size="sm"
        className="tw:text-destructive"
        label={translate('call-sheet.delete', 'Delete')}
        disabled={disabled}
        event={templateId === undefined ? undefined : event('delete-call-sheet-template-prompt', { templateId })}
      />
    </>
  )
})

const EditButton = view('production/call-sheet-edit-button', (_props, { subscribe, translate }) => {
  const { tab, dayId } = subscribe('call-sheet-state') ?? {}
  const isTemplate = tab === 'templates' && subscribe('shown-call-sheet-template') !== undefined
  const canBegin = tab === 'templates' || dayId !== undefined
  if (subscribe('call-sheet-work') || !canBegin || !subscribe('can-edit-topic?')) return null
  return (
    <span className="tw:ml-auto tw:flex">
      <UiKitButton
        variant="outline"
        size="sm"
        label={translate('call-sheet.edit', 'Edit')}
        event={event('call-sheet-edit')}
      />
      {isTemplate && (
        <UiDropdown
          variant="outline"
          size="sm"
          icon="phosphor/caret-down"
          tooltip={translate('call-sheet.edit-options', 'More ways to edit')}
          items={[{ label: translate('call-sheet.edit-as', 'Edit as...'), event: event('call-sheet-save-as-prompt') }]}
        />
      )}
    </span>
  )
})

const ContactsLine = view('production/call-sheet-contacts-line', (_props, { subscribe, translate }) =>
  subscribe('contacts-missing?') ? (
    <p role="status" className="tw:shrink-0 tw:text-center tw:text-xs tw:leading-7 tw:text-warn">
      {translate('call-sheet.no-contacts', 'Contacts could not be loaded. Names and numbers are missing here.')}
    </p>
  ) : null,
)

/** Says how the work is kept, as long as that is true. */
const SavedLine = view('production/call-sheet-saved-line', (_props, { subscribe, translate }) => {
  const work = subscribe('call-sheet-work')
  if (!work) return null
  const text = work.hasFailed
    ? translate('call-sheet.not-saved', "Your edits couldn't be saved.")
    : subscribe('online?')
      ? translate('call-sheet.saved', 'Your edits are saved automatically')
      : translate('call-sheet.kept', 'You are offline. Your edits are kept here until you are connected.')
  return (
    <p
      role="status"
      className={cn(
        'tw:shrink-0 tw:text-center tw:text-xs tw:leading-7 tw:text-faint-foreground',
        work.hasFailed && 'tw:text-destructive',
      )}
    >
      {text}{' '}
      {work.hasFailed && (
        <UiKitButton
          variant="quiet"
          size="xs"
          label={translate('call-sheet.again', 'Try again')}
          event={event('save-call-sheet', {})}
        />
      )}
    </p>
  )
})

/** As wide as the sheet at a size that can be read; the tools have what is left. */
const sheetColumn = 'tw:min-w-0 tw:flex-[0_1_max(60%,50rem)] tw:phone:flex-1'

/** Call sheets of all days, and the pages that they are composed on. */
export const CallSheetDialog = view('production/call-sheet-dialog', (_props, context) => {
  const { subscribe, dispatch, translate } = context
  const { tab, dayId } = subscribe('call-sheet-state') ?? {}
  const paper = { kind: 'call-sheet', ...(dayId !== undefined && { dayId }) } as const
  return (
    <UiWindowDialog
      title={translate('call-sheet.call-sheet', 'Call Sheet')}
      close={{ event: event('close-call-sheet') }}
      headClassName="tw:h-12"
      className="tw:bg-container"
      onKeyDown={(pressed) => {
        const { key, ctrlKey, metaKey, shiftKey } = pressed
        if (!(ctrlKey || metaKey) || !/^[zy]$/i.test(key)) return
        pressed.preventDefault()
        pressed.stopPropagation()
        dispatch(event(shiftKey || key === 'y' ? 'redo-call-sheet' : 'undo-call-sheet'))
      }}
    >
      <div className="tw:flex tw:min-h-0 tw:flex-1">
        <Side />
        <div className="tw:flex tw:min-w-0 tw:flex-1 tw:flex-col">
          <div className="tw:flex tw:min-h-(--tool-row) tw:shrink-0 tw:items-center tw:gap-2 tw:pr-4 tw:phone:flex-wrap">
            <span className={cn('tw:flex tw:items-center tw:gap-2 tw:px-4', sheetColumn, 'tw:phone:flex-auto')}>
              {tab === 'days' ? <DaySelector /> : <TemplateTools />}
              <EditButton />
            </span>
            <span className="tw:flex-1" />
            {dayId !== undefined && subscribe('can-edit-topic?') && (
              <UiKitButton
                className="tw:phone:hidden"
                variant="quiet"
                size="sm"
                label={translate('call-sheet.distribute', 'Distribute...')}
                disabled={!subscribe('online?') || subscribe('export-restricted?')}
                event={event('schedule-export-open', { ...paper, distribute: true })}
              />
            )}
            <UiKitButton
              className="tw:ml-auto"
              variant="primary"
              size="sm"
              label={translate('call-sheet.export', 'Export...')}
              event={event('schedule-export-open', { ...paper, onClose: event('return-to-call-sheet') })}
            />
          </div>
          <div className="tw:flex tw:min-h-0 tw:flex-1">
            <div className={cn('tw:flex tw:min-h-0 tw:flex-col', sheetColumn)}>
              <Pages />
              <ContactsLine />
              <SavedLine />
            </div>
            <Toolbox />
          </div>
        </div>
      </div>
    </UiWindowDialog>
  )
})
