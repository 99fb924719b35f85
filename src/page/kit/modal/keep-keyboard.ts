import { grace, stopsIn } from '../keyboard-stops'
import { beginningOf, topDialog } from './dialog-stack'

/** They come by themselves and stand in no order with what the dialog is about. */
const isInNotice = (element: Element) => element.closest('[aria-live]') !== null

/**
 * Where what had the keyboard is gone, such as a form that was sent, what stands in its place gets it. After a notice one
 * is back where one was.
 */
export function keepKeyboard(dialog: HTMLElement): () => void {
  let last: HTMLElement | undefined
  let beforeNotice: HTMLElement | undefined
  let before: HTMLElement[] = []
  let known: ReadonlySet<HTMLElement> = new Set()
  const remember = () => {
    if (!(document.activeElement instanceof HTMLElement) || !dialog.contains(document.activeElement)) return
    const isNotice = isInNotice(document.activeElement)
    beforeNotice = isNotice ? (beforeNotice ?? last) : undefined
    last = document.activeElement
    const stops = stopsIn(dialog)
    known = new Set(stops)
    before = stops.slice(0, Math.max(0, stops.indexOf(last))).reverse()
  }
  const goOn = () => {
    if (last?.isConnected !== false || document.activeElement !== document.body || topDialog() !== dialog) return
    const stops = stopsIn(dialog).filter((stop) => !isInNotice(stop))
    const place = stops.indexOf(before.find((stop) => stops.includes(stop))!)
    const beginning = beginningOf(dialog)
    const isNew = beginning && stops.includes(beginning) && !known.has(beginning)
    const isBack = beforeNotice && stops.includes(beforeNotice)
    const next = isNew ? beginning : isBack ? beforeNotice : (stops[place + 1] ?? stops[place])
    next?.focus()
  }
  const changes = new MutationObserver(() => last?.isConnected === false && setTimeout(goOn, grace))
  remember()
  dialog.addEventListener('focusin', remember)
  changes.observe(dialog, { childList: true, subtree: true })
  return () => {
    dialog.removeEventListener('focusin', remember)
    changes.disconnect()
  }
}
