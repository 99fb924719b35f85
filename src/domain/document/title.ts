/** What a script, a draft or a schedule is called by. */
export interface Titled {
  title?: string
  subtitle?: string
  /** Of a schedule: the script that it was made for. */
  ownerTitle?: string
  settings?: { schedule?: true }
  /** For those who teach: who wrote it for them. A whole class calls its works the same. */
  student?: string
}

type Translate = (key: string, text: string, args?: readonly string[]) => string

const withArguments: Translate = (_key, text, args = []) => text.replace(/%(\d)/g, (_, n) => args[Number(n) - 1] ?? '')

const isBlank = (text: string | undefined): text is undefined | '' => !text?.trim()

/** The title as people see it, its subtitle behind a dash. */
export function documentTitle(
  { title, subtitle, ownerTitle, settings, student }: Titled,
  {
    showOwner = true,
    withSubtitle = true,
    translate = withArguments,
  }: { showOwner?: boolean; withSubtitle?: boolean; translate?: Translate } = {},
): string {
  const schedule = settings?.schedule
  const scheduleTitle = () =>
    showOwner && !isBlank(ownerTitle)
      ? translate('schedule-of', 'Schedule of %1', [ownerTitle])
      : translate('schedule', 'Schedule')
  const base = schedule ? scheduleTitle() : isBlank(title) ? translate('untitled', 'Untitled') : title
  const repeatsOwner = subtitle === ownerTitle && (schedule || !showOwner)
  const whole = withSubtitle && !isBlank(subtitle) && !repeatsOwner ? `${base} – ${subtitle}` : base
  return isBlank(student) ? whole : `${whole} (${student})`
}
