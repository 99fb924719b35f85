/**
 * A slow step that is worth taking for many at once, such as the way to the disk: whoever comes while one trip is under
 * way takes the next, together with all others who came meanwhile. They are done in the order in which they came. When one
 * trip fails, there is no other.
 */
export class SharedTrips {
  private running: Promise<void> = Promise.resolve()
  private next?: Promise<void>
  /** What the last comer waits for: whoever came before has waited for it, too, and goes first. */
  private latest = this.running
  private hasCargo = false
  private fail!: (reason: unknown) => void
  /** Settled, with the reason, when a trip has failed. */
  readonly broken = new Promise<unknown>((resolve) => {
    this.fail = resolve
  })

  constructor(private readonly trip: () => Promise<void>) {}

  /** There is something that only a trip from now on takes along. */
  load(): void {
    this.hasCargo = true
  }

  /** Settled when everything that was loaded before has arrived. */
  arrived(): Promise<void> {
    if (this.hasCargo) this.next ??= this.latest = this.running.then(() => this.start())
    return this.latest
  }

  private start(): Promise<void> {
    this.next = undefined
    this.hasCargo = false
    this.running = this.trip()
    this.running.catch(this.fail)
    return this.running
  }
}
