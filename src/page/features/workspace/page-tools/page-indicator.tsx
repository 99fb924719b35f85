import type { KeyboardEvent } from 'react'
import { event, setting, view } from '#page/core'
import { Input, UiKitButton, UiPopoverToggle, UiShortcutKeys } from '#page/kit'
import { useReturnToText } from '../format/use-return-to-text'
import { Parts } from '../parts'
import { WordCount } from './word-count'

const flagKey = 'go-to-page'

const GoTo = view('workspace/go-to', (_props, { subscribe, dispatch, translate }) => {
  const pages = (subscribe('analysis')?.lastPage ?? 0) + 1
  useReturnToText()
  const press = (keyboardEvent: KeyboardEvent<HTMLInputElement>) => {
    if (keyboardEvent.key !== 'Enter') return
    keyboardEvent.preventDefault()
    const number = Number.parseInt(keyboardEvent.currentTarget.value, 10)
    if (Number.isNaN(number)) return
    dispatch(event('go-to-scene-or-page', { number, scene: keyboardEvent.shiftKey }))
    dispatch(event('close-ui-flag', { key: flagKey }))
  }
  return (
    <div className="tw:flex tw:items-center tw:gap-4 tw:p-3 tw:pl-4">
      <div>
        <label htmlFor="go-to-page-number" className="tw:font-medium">
          {translate('page-indicator.go-to', 'Go to page or scene')}
        </label>
        <p data-tells-keys className="tw:flex tw:items-center tw:gap-1 tw:text-xs tw:text-faint-foreground">
          <UiShortcutKeys shortcut={{ shift: true, key: 'Enter' }} variant="plain" />
          {translate('page-indicator.for-scene', 'for scene')}
        </p>
      </div>
      <Input
        id="go-to-page-number"
        type="number"
        min={0}
        max={pages}
        defaultValue={Number.parseInt(subscribe('current-page-label'), 10)}
        autoFocus
        className="tw:w-16"
        onFocus={({ currentTarget }) => currentTarget.select()}
        onKeyDown={press}
      />
    </div>
  )
})

/** Which page this is, and what else belongs to the lower corner. */
export const PageIndicator = view('workspace/page-indicator', (_props, context) => {
  const { subscribe, translate } = context
  const prose = subscribe('prose-edition?')
  return (
    <div className="tw:pointer-events-auto tw:flex tw:h-8.5 tw:items-center tw:rounded-full tw:bg-(--gray-20) tw:p-0.75 tw:shadow-small tw:empty:hidden">
      {subscribe('user-setting', setting('wordCount')) === true && <WordCount />}
      {!prose && (
        <UiPopoverToggle
          flagKey={flagKey}
          side="top"
          align="end"
          sideOffset={12}
          keepFocus
          trigger={
            <UiKitButton
              variant="quiet"
              size="sm"
              className="tw:min-w-7 tw:rounded-full tw:tabular-nums"
              label={subscribe('current-page-label')}
              tooltip={translate('page-indicator.page', 'Go to page or scene')}
            />
          }
          content={<GoTo />}
        />
      )}
      <Parts place="page-indicator" />
    </div>
  )
})
