/** Lets so many pieces of work run at once; the others wait for their turn, in order. */
export class Turns {
  private underWay = 0
  private readonly waiting: (() => void)[] = []

  constructor(
    private readonly atOnce: number,
    /** Whoever takes longer goes on, and keeps nobody waiting any more. */
    private readonly longestTurn?: number,
  ) {}

  /** Nobody is at work, nor waits for it. */
  get isIdle(): boolean {
    return this.underWay === 0
  }

  async take<T>(work: () => T | Promise<T>): Promise<T> {
    if (this.underWay >= this.atOnce) await new Promise<void>((resolve) => this.waiting.push(resolve))
    else this.underWay += 1
    let isOver = false
    const end = () => {
      if (isOver) return
      isOver = true
      const next = this.waiting.shift()
      if (next) next()
      else this.underWay -= 1
    }
    const timer = this.longestTurn === undefined ? undefined : setTimeout(end, this.longestTurn)
    try {
      return await work()
    } finally {
      clearTimeout(timer)
      end()
    }
  }
}

/** What is done for one key follows each other, or so much of it is done at once; different keys don't wait. */
export class TurnsByKey {
  private readonly turns = new Map<string, Turns>()

  constructor(private readonly atOnce = 1) {}

  async take<T>(key: string, work: () => Promise<T>): Promise<T> {
    const turns = this.turns.get(key) ?? new Turns(this.atOnce)
    this.turns.set(key, turns)
    try {
      return await turns.take(work)
    } finally {
      if (turns.isIdle) this.turns.delete(key)
    }
  }
}
