/** One line of the table: what was measured, and what it may cost. */
export interface Figure {
  what: string
  value: number
  limit: number
  unit: 'ms' | 'kB' | 'elements' | 'days' | 'times'
}

export const median = (values: readonly number[]) => percentile(values, 50)

export function percentile(values: readonly number[], percent: number): number {
  const sorted = [...values].sort((a, b) => a - b)
  return sorted[Math.min(sorted.length - 1, Math.floor((sorted.length * percent) / 100))]!
}

/** How long the work takes once the engine knows it: the median of several runs after as many for warming up. */
export async function time(runs: number, work: (run: number) => unknown): Promise<number> {
  const times: number[] = []
  for (let run = 0; run < 2 * runs; run++) {
    const start = performance.now()
    await work(run)
    if (run >= runs) times.push(performance.now() - start)
  }
  return median(times)
}

const shown = ({ value, unit }: Figure) => (unit === 'ms' ? value.toFixed(value < 10 ? 2 : 0) : value.toFixed(0))

/** Prints the figures beside their limits, and says whether all are kept. */
export function report(figures: readonly Figure[]): boolean {
  const width = Math.max(...figures.map(({ what }) => what.length))
  for (const figure of figures) {
    const missed = figure.value > figure.limit
    console.log(
      `${missed ? '✗' : '✓'} ${figure.what.padEnd(width)}  ${shown(figure).padStart(7)} of ${String(figure.limit).padStart(4)} ${figure.unit}`,
    )
  }
  return figures.every(({ value, limit }) => value <= limit)
}
