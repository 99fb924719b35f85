import { useState } from 'react'
import { equal } from '#domain/equal'
import { mergeNameLists } from '#domain/name-lists'
import { view } from '#page/core'
import { UiKitButton, UiTextarea } from '#page/kit'
import { changeElement } from './change-element-format'

const notInTimes = /[^A-Za-zÀ-ÖØ-öø-ÿЁёА-я \n'’-]/g

/** The times in a text, one a line. */
const readTimes = (text: string): string[] =>
  text
    .replace(notInTimes, '')
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)

/** What is offered behind the dash of a scene heading. */
export const TimesOfDay = view('settings/times-of-day', (_props, context) => {
  const { subscribe, translate } = context
  const own = subscribe('document')?.format?.elements?.['scene']?.timesOfDay
  const usual = subscribe('usual-times-of-day')
  const shown = own ?? usual
  // What is being typed stays as it is; the list is kept without what can't be in it.
  const [typed, setTyped] = useState<string>()
  const save = (times: readonly string[] | undefined) =>
    changeElement(context, 'scene', { timesOfDay: times && equal(times, usual) ? undefined : times })
  return (
    <div className="tw:flex tw:flex-col tw:gap-2 tw:pt-3">
      <UiTextarea
        label={translate('settings.times', 'Times of day')}
        description={translate('settings.times-hint', 'Add one per line')}
        rows={5}
        className="tw:uppercase"
        value={typed ?? shown.join('\n')}
        onChange={(text) => {
          setTyped(text)
          // What others add meanwhile isn't in the box yet.
          const times = mergeNameLists(readTimes(typed ?? shown.join('\n')), shown, readTimes(text)) ?? []
          if (!equal(times, shown)) save(times)
        }}
        onBlur={() => setTyped(undefined)}
      />
      <UiKitButton
        variant="quiet"
        className="tw:self-end"
        label={translate('settings.times-reset', 'Reset defaults')}
        disabled={!own}
        onClick={() => {
          setTyped(undefined)
          save(undefined)
        }}
      />
    </div>
  )
})
