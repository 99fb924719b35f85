/*
 * Prepares a month calendar on top of DayPicker and hands back the component that draws it. The
 * loader waits for French texts where the page needs them, and the component then keeps that
 * locale together with the shared classes and arrows. Await it before drawing and hold on to the
 * result: each call makes a new component type, which React would mount afresh.
 */
import { DayPicker, type DayPickerProps } from 'react-day-picker'
import { UiIcon } from '../icon/icon'

const arrow =
  'tw:grid tw:size-7 tw:touch:size-11 tw:place-items-center tw:rounded-md tw:text-icon tw:hover:bg-light-ui-off tw:hover:text-foreground'

/**
 * On a touch screen 375px wide a day gets (375 - 104) / 7, about 38.7px; from 412px on it has the
 * full 44px.
 */
const classNames: DayPickerProps['classNames'] = {
  // Seven days fit beside each other into every window.
  root: 'rdp-root tw:relative tw:p-3 tw:select-none tw:[--finger:min(44px,(100dvw-104px)/7)]',
  months: 'tw:flex tw:flex-wrap tw:gap-6',
  month: 'tw:flex tw:flex-col tw:gap-2',
  month_caption: 'tw:flex tw:h-7 tw:touch:h-11 tw:items-center tw:pl-2 tw:font-medium',
  nav: 'tw:absolute tw:top-3 tw:right-3 tw:flex tw:gap-0.5',
  button_previous: arrow,
  button_next: arrow,
  weekday: 'tw:size-8 tw:touch:w-(--finger) tw:text-xs tw:font-normal tw:text-faint-foreground',
  day: 'tw:group/day tw:size-8 tw:touch:h-11 tw:touch:w-(--finger) tw:text-sm tw:p-0 tw:text-center tw:tabular-nums',
  day_button:
    'tw:size-8 tw:touch:h-11 tw:touch:w-full tw:rounded-md tw:hover:bg-light-ui-off tw:group-aria-selected/day:bg-primary tw:group-aria-selected/day:hover:bg-primary tw:group-aria-selected/day:text-primary-foreground tw:disabled:text-faint-foreground tw:disabled:line-through tw:disabled:hover:bg-transparent',
  today: 'tw:font-semibold tw:text-primary-text',
  outside: 'tw:text-faint-foreground',
  range_middle:
    'tw:bg-primary-wash tw:[&>button]:rounded-none tw:[&>button]:bg-transparent! tw:[&>button]:text-foreground!',
  range_start: 'tw:rounded-l-md tw:bg-primary-wash',
  range_end: 'tw:rounded-r-md tw:bg-primary-wash',
  chevron: 'tw:hidden',
}

const components: DayPickerProps['components'] = {
  Chevron: ({ orientation }) => (
    <UiIcon icon={orientation === 'left' ? 'phosphor/caret-left' : 'phosphor/caret-right'} size={12} />
  ),
}

/** The calendar's grid in the kit's look, with the months and days of the language that the page speaks. */
export async function loadMonthGrid() {
  // Read once per call: a component that was already returned keeps its locale when the page's
  // language changes.
  const locale =
    document.documentElement.lang === 'fr' ? { locale: (await import('react-day-picker/locale/fr')).fr } : undefined
  // The caller's props come last and win; a classNames among them replaces the whole table, not
  // single entries.
  return (props: DayPickerProps) => (
    <DayPicker weekStartsOn={1} showOutsideDays {...{ classNames, components }} {...locale} {...props} />
  )
}
