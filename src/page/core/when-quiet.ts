/** Where a screen doesn't come, the rest of the page does all the same. */
const longestWait = 15_000

/** What the window is about to show, or shows. */
class Screen {
  isThere = false
  stand!: () => void
  readonly stands = new Promise<void>((resolve) => {
    this.stand = () => {
      this.isThere = true
      resolve()
    }
    if (typeof window !== 'undefined') setTimeout(this.stand, longestWait)
  })
}

let screen = new Screen()

/** Somebody can begin to write, or sees what there is to choose. */
export const screenStands = (): void => screen.stand()

/** Somebody has opened something: what can wait does so again. */
export const screenComes = (): void => {
  if (screen.isThere) screen = new Screen()
}

/** Settled while nothing that somebody opened is on its way. */
export async function screenThere(): Promise<void> {
  while (!screen.isThere) await screen.stands
}

/**
 * Does what can wait when a screen stands and the page has nothing else to do, or five seconds later. On a slow line
 * nothing travels before the text.
 */
export const whenQuiet = (run: () => void): void => {
  if (typeof window === 'undefined') return
  void screenThere().then(() => {
    if ('requestIdleCallback' in window) requestIdleCallback(run, { timeout: 5000 })
    else setTimeout(run, 2000)
  })
}
