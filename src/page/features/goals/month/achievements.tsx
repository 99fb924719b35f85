import type { Achievement } from '#domain/writing-month'
import { event, view } from '#page/core'
import { UiClosableTitle, UiCopyButton, UiDialogContent, UiIcon, UiKitButton } from '#page/kit'

type Text = readonly [key: string, text: string]

const texts: Record<Achievement, { label: Text; description: Text }> = {
  'first-day': {
    label: ['month.first-day', 'Begun'],
    description: ['month.first-day-text', 'You were at your text on a day of this month.'],
  },
  week: {
    label: ['month.week', 'A week without a gap'],
    description: ['month.week-text', 'Seven days in a row.'],
  },
  half: {
    label: ['month.half', 'Half of the way'],
    description: ['month.half-text', 'Half of all the words.'],
  },
  whole: {
    label: ['month.whole', 'A whole text'],
    description: ['month.whole-text', 'Every word that you wanted.'],
  },
}

/** How far somebody has come in their month; where the server has a sweepstakes, with a code for each step. */
export const Achievements = view('goals/achievements', (_props, { subscribe, translate }) => {
  const { name = '', achievements = [], entryUrl } = subscribe('writing-month') ?? {}
  return (
    <UiDialogContent
      header={<UiClosableTitle title={translate('month.achievements', 'Achievements')} />}
      width="form"
      footer={
        entryUrl && (
          <UiKitButton
            label={translate('month.enter', 'Enter your codes')}
            event={event('open-url', { url: entryUrl })}
          />
        )
      }
    >
      <p className="tw:pb-2 tw:text-muted-foreground">
        {translate('month.achievements-text', 'What %1 has brought you so far.', [name])}
      </p>
      <ul className="tw:divide-y tw:divide-border">
        {achievements.map(({ id, reached, code }) => (
          <li key={id} className="tw:flex tw:flex-wrap tw:items-center tw:gap-x-3 tw:gap-y-1 tw:py-3">
            <p className="tw:min-w-50 tw:flex-1">
              <b className="tw:font-medium">{translate(...texts[id].label)}</b>
              <UiIcon icon="phosphor/arrow-right" size={12} className="tw:mx-1.5 tw:-mb-px tw:inline tw:text-icon" />
              <span className="tw:text-muted-foreground">{translate(...texts[id].description)}</span>
            </p>
            {code ? (
              <UiCopyButton
                variant="quiet"
                size="sm"
                className="tw:font-script tw:select-text"
                text={code}
                label={code}
                events={event('add-toast', {
                  bubble: true,
                  text: `${translate('month.copied', 'Copied to clipboard!')} 📋`,
                  duration: 2000,
                })}
              />
            ) : reached ? (
              <UiIcon icon="phosphor/check" label={translate('month.reached', 'Reached')} className="tw:text-mark" />
            ) : (
              <span className="tw:font-script tw:text-faint-foreground">*****</span>
            )}
          </li>
        ))}
      </ul>
    </UiDialogContent>
  )
})
