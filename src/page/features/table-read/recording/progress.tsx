/*
 * Shows the counted lines and a progress bar for a job, and nothing at all while the total is
 * missing or zero.
 */
import { view } from '#page/core'
import { UiProgressBar } from '#page/kit'
import type { ExportJob } from './types'

/** How many lines have their sound. */
export const GeneratingProgress = view<{ job: ExportJob }>(
  'table-read/recording-progress',
  ({ job }, { translate }) => {
    const { totalLines = 0, readyLines = 0, reusedLines = 0, progress } = job
    if (totalLines <= 0) return null
    // Keeps the count within the total: 12 ready of 10 shows 10, and -1 shows 0.
    const done = Math.min(totalLines, Math.max(0, readyLines))
    // Progress is a percentage and the bar takes a fraction, so 50 becomes 0.5. Without progress
    // the bar is empty and the percentage is left out.
    return (
      <div className="tw:grid tw:gap-1.5 tw:text-xs tw:text-muted-foreground tw:tabular-nums">
        <p className="tw:flex tw:justify-between">
          <span>
            {done} / {totalLines} {translate('recording.lines-ready', 'lines ready')}
          </span>
          {progress !== undefined && <span>{progress}%</span>}
        </p>
        <UiProgressBar
          noLabel
          height={6}
          fraction={(progress ?? 0) / 100}
          aria-label={translate('recording.generating', 'Generating voices')}
        />
        {reusedLines > 0 && (
          <p>
            {reusedLines} {translate('recording.reused', 'lines reused from saved audio')}
          </p>
        )}
      </div>
    )
  },
)
