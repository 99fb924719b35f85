/** How near to an edge a list begins to scroll, and how far it goes at most in a sixtieth of a second. */
const reach = 48
const fastest = 18

/** Slowly at first: whoever aims at the last row in sight must be able to hit it. */
function pushAt(at: number, start: number, end: number): number {
  const edge = Math.min(reach, (end - start) / 4)
  const depth = at < start + edge ? at - start - edge : at > end - edge ? at - end + edge : 0
  return Math.sign(depth) * fastest * Math.min(1, Math.abs(depth) / edge) ** 2
}

const scrolls = (overflow: string) => overflow === 'auto' || overflow === 'scroll'

/** Scrolls what lies under a point near its edge, and tells whether anything moved. */
export function scrollNearEdges(under: Element | null, x: number, y: number, frames: number): boolean {
  for (let at = under; at; at = at.parentElement) {
    if (at.scrollHeight <= at.clientHeight && at.scrollWidth <= at.clientWidth) continue
    const { overflowX, overflowY } = getComputedStyle(at)
    const { left, right, top, bottom } = at.getBoundingClientRect()
    const across = scrolls(overflowX) ? pushAt(x, left, right) * frames : 0
    const down = scrolls(overflowY) ? pushAt(y, top, bottom) * frames : 0
    if (across === 0 && down === 0) continue
    const { scrollLeft, scrollTop } = at
    at.scrollBy(across, down)
    if (at.scrollLeft !== scrollLeft || at.scrollTop !== scrollTop) return true
  }
  return false
}
