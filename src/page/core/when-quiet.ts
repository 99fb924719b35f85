/** Does what can wait when the page has nothing else to do, or after five seconds. */
export const whenQuiet = (run: () => void): void => {
  if (typeof window === 'undefined') return
  if ('requestIdleCallback' in window) requestIdleCallback(run, { timeout: 5000 })
  else setTimeout(run, 2000)
}
