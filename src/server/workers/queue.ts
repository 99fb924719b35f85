/**
 * How soon it has to be done. Words that wait to be stored have a worker of their own. A long file may take a minute, and
 * never takes the last one, so that what others open, print or merge is done meanwhile.
 */
export type Rank = 'words' | 'usual' | 'long'

export interface Waiting {
  rank: Rank
  asker: string
}

const order: Readonly<Record<Rank, number>> = { words: 0, usual: 1, long: 2 }

/** Askers whose last turn is remembered. */
const most = 1000

/** Work that waits for a worker. Each asker has one at a time, and whoever had one longest ago is next. */
export class Queue<T extends Waiting> {
  private readonly waiting: T[] = []
  /** Askers in the order of their last turns. */
  private readonly turns = new Map<string, number>()
  private turn = 0

  constructor(private readonly workers: number) {}

  add(task: T): void {
    this.waiting.push(task)
  }

  /** What can be begun now, beside what is under way. */
  take(busy: readonly Waiting[]): T | undefined {
    const askers = new Set(busy.map(({ asker }) => asker))
    const count = (rank: Rank) => busy.filter((task) => task.rank === rank).length
    const room: Record<Rank, boolean> = {
      words: count('words') < 1,
      usual: count('long') <= this.workers && count('usual') < Math.max(1, this.workers - count('long')),
      long: count('long') < Math.max(1, this.workers - 1) && count('long') + count('usual') < this.workers,
    }
    const lastTurn = ({ asker }: Waiting) => this.turns.get(asker) ?? 0
    const [task] = this.waiting
      .filter(({ rank, asker }) => room[rank] && !askers.has(asker))
      .sort((a, b) => order[a.rank] - order[b.rank] || lastTurn(a) - lastTurn(b))
    if (!task) return undefined
    this.waiting.splice(this.waiting.indexOf(task), 1)
    this.turns.delete(task.asker)
    this.turns.set(task.asker, ++this.turn)
    const [oldest] = this.turns.keys()
    if (this.turns.size > most) this.turns.delete(oldest!)
    return task
  }

  clear(): void {
    this.waiting.length = 0
  }
}
