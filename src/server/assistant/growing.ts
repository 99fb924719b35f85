import { setTimeout as after } from 'node:timers/promises'

/** Milliseconds between two pieces of an answer. */
const oftenEnough = 250

/** Writes down what grows. However fast that is, only a few times a second somebody hears of it. */
export class Growing<T> {
  private latest?: T
  private following?: Promise<void>

  constructor(private readonly write: (value: T) => Promise<unknown>) {}

  show(value: T): void {
    this.latest = value
    this.following ??= this.follow()
  }

  /** Nothing is being written any more. */
  async settled(): Promise<void> {
    await this.following
  }

  private async follow(): Promise<void> {
    let told: T | undefined
    try {
      while (told !== this.latest) {
        told = this.latest
        await this.write(told!)
        await after(oftenEnough)
      }
    } catch {
      // Where it can't be written any more, whoever writes the end of it hears that.
    } finally {
      this.following = undefined
    }
  }
}
