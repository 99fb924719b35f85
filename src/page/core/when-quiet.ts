/** Where the first screen doesn't come, the rest of the page does all the same. */
const longestWait = 15_000

let tell: () => void = () => undefined
const firstScreen = new Promise<void>((resolve) => {
  tell = resolve
  if (typeof window !== 'undefined') setTimeout(resolve, longestWait)
})

/** Somebody can begin to write, or sees what there is to choose. */
export const firstScreenStands = (): void => tell()

/**
 * Does what can wait when the first screen stands and the page has nothing else to do, or five seconds later. On a slow
 * line nothing travels before the text.
 */
export const whenQuiet = (run: () => void): void => {
  if (typeof window === 'undefined') return
  void firstScreen.then(() => {
    if ('requestIdleCallback' in window) requestIdleCallback(run, { timeout: 5000 })
    else setTimeout(run, 2000)
  })
}
