import type { ReactNode } from 'react'
import type { Day } from '#domain/ids'
import { currentStreak, monthProgress } from '#domain/writing-month'
import { event, saveSetting, setting, type Translate, view } from '#page/core'
import { cn, copyAndTell, dayToDate, formatMonthDay, UiKitButton, UiProgressRing, UiSwitch } from '#page/kit'
import type { WritingMonth } from '#protocol'
import { scriptWords } from '../../workspace'
import { useFreshMonth } from '../fresh-month'
import { daysInRow } from '../streaks'

/** Where the browser can, to whatever people use; else the text is in the clipboard. */
const Share = view<{ text: string }>('goals/share', ({ text }, context) => (
  <button
    type="button"
    title={text}
    className="tw:font-medium tw:text-primary-text tw:hover:underline"
    onClick={() => {
      if (!navigator.share) return copyAndTell(context, text)
      // Whoever changes their mind has been asked enough.
      navigator.share({ text }).catch(() => undefined)
    }}
  >
    {context.translate('month.share', 'Share')}
  </button>
))

interface FigureProps {
  name: string
  words: number
  goal: number
  /** What others may read of it. */
  news: string
  children: ReactNode
}

const Figure = ({ name, words, goal, news, children }: FigureProps) => (
  <div className="tw:flex tw:items-center tw:gap-3">
    <UiProgressRing fraction={goal > 0 ? words / goal : 1} radius={20} strokeWidth={4} small />
    <p>
      <span className="tw:block tw:font-medium">{name}</span>
      <span className="tw:text-xs tw:text-muted-foreground tw:tabular-nums">
        {children} {words > 0 && <Share text={news} />}
      </span>
    </p>
  </div>
)

const achievementsButton = (translate: Translate) => ({
  label: translate('month.achievements', 'Achievements'),
  event: event('open-modal', { modalKey: 'achievements' }),
})

/** With what was typed since the server counted. */
const withNewWords = (month: WritingMonth, today: Day, total: number): WritingMonth => {
  const words = (month.days[today]?.words ?? 0) + total - month.total
  return { ...month, total, days: { ...month.days, [today]: { total, words } } }
}

/** What the writer's month has brought so far. `inDocument`: with the words that stand there now. */
export const MonthProgress = view<{ inDocument?: boolean }>('goals/month-progress', ({ inDocument }, context) => {
  const { subscribe, dispatch, translate, system } = context
  const month = subscribe('writing-month')
  const kinds = subscribe('email-preferences')?.kinds
  const today = month?.streaks.at(-1)
  // Read for its own sake: the words change with it.
  subscribe('analysis')
  if (!month || !today) return null
  const isMain = inDocument && subscribe('current-draft')?.mainDraft === true
  const {
    days,
    today: written,
    todayGoal,
    total,
  } = monthProgress(isMain ? withNewWords(month, today.date, scriptWords(system.db)) : month, today.date)
  const date = dayToDate(today.date)
  const length = new Date(date.getFullYear(), date.getMonth() + 1, 0).getDate()
  const words = (amount: number, goal: number) =>
    goal > 0
      ? translate('month.words', '%1 / %2 words', [amount.toLocaleString(), goal.toLocaleString()])
      : translate('month.words-alone', '%1 words', [amount.toLocaleString()])
  const streak = currentStreak(month.streaks)
  const inRow = streak > 0 && daysInRow(streak, translate)
  return (
    <div className="tw:flex tw:flex-col tw:gap-3">
      <div className="tw:grid tw:grid-cols-2 tw:gap-2">
        <Figure
          name={translate('month.today', 'Today')}
          words={written}
          goal={todayGoal}
          news={translate('month.news-today', '%1: %2 words today.', [month.name, written.toLocaleString()])}
        >
          {words(written, todayGoal)}
        </Figure>
        <Figure
          name={translate('month.total', 'Total')}
          words={total}
          goal={month.goal}
          news={translate('month.news-total', '%1: %2 words so far.', [month.name, total.toLocaleString()])}
        >
          {words(total, month.goal)}
        </Figure>
      </div>
      <div>
        <ol className="tw:flex tw:gap-px">
          {Array.from({ length }, (_, index) => {
            const day = days[index]
            return (
              <li
                key={index}
                title={day && `${formatMonthDay(dayToDate(day.day))}: ${day.words.toLocaleString()}`}
                className={cn(
                  'tw:h-3 tw:flex-1 tw:rounded-sheet',
                  !day && 'tw:shadow-[inset_0_0_0_1px_var(--ui-off)]',
                  day && (day.words > 0 ? 'tw:bg-mark' : 'tw:bg-ui-off'),
                )}
              />
            )
          })}
        </ol>
        <p className="tw:flex tw:justify-between tw:pt-1 tw:text-xs tw:text-muted-foreground tw:tabular-nums">
          <span>
            {inRow} {inRow && <Share text={`${month.name}: ${inRow}`} />}
          </span>
          <span>{translate('month.days', '%1 / %2 days', [days.length, length])}</span>
        </p>
      </div>
      <label className="tw:flex tw:items-center tw:justify-between tw:gap-4" htmlFor="daily-reports">
        {translate('month.reports', 'Send me daily progress reports (via email)')}
        <UiSwitch
          id="daily-reports"
          disabled={!kinds}
          checked={kinds?.['progress-reports'] === true}
          onChange={(on) => dispatch(event('update-email-preferences', { changes: { 'progress-reports': on } }))}
        />
      </label>
      {inDocument && (
        <div className="tw:flex tw:gap-4">
          <UiKitButton variant="link" {...achievementsButton(translate)} />
          {subscribe('user-setting', setting('goals', 'cardHidden')) === true && (
            <UiKitButton
              variant="link"
              label={translate('month.show', 'Show on desk')}
              event={saveSetting(setting('goals', 'cardHidden'), false)}
            />
          )}
        </div>
      )}
    </div>
  )
})

/** On the desk of whoever writes a whole text in a month. */
export const MonthCard = view('goals/month-card', (_props, { subscribe, dispatch, translate }) => {
  const month = subscribe('writing-month')
  useFreshMonth(dispatch)
  const script = month?.scriptId === undefined ? undefined : subscribe('script-by-id', month.scriptId)
  if (!month || !script) return null
  return (
    <section className="tw:mt-6 tw:max-w-140 tw:rounded-lg tw:border tw:border-border tw:p-4">
      <header className="tw:flex tw:items-center tw:gap-1 tw:pb-3">
        <h2 className="tw:flex-1 tw:font-semibold">{translate('month.title', 'Your %1 progress', [month.name])}</h2>
        <UiKitButton
          variant="outline"
          size="sm"
          label={translate('month.continue', 'Continue writing')}
          event={event('switch-topic', { topic: ['drafts', script.mainDraftId] })}
        />
        <UiKitButton variant="quiet" size="sm" {...achievementsButton(translate)} />
        <UiKitButton
          variant="quiet"
          size="sm"
          label={translate('month.dismiss', 'Dismiss')}
          event={saveSetting(setting('goals', 'cardHidden'), true)}
        />
      </header>
      <MonthProgress />
    </section>
  )
})
