/*
 * Whoever works by keyboard doesn't wait for what a key opens: what is pressed until it is there is meant for it, and is
 * pressed again in it.
 */

const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve))

/** Until the keyboard has gone on to what a key has brought up, if it brings up anything. */
async function focusMoves(from: Element | null, frames: number): Promise<void> {
  for (let frame = 0; frame < frames && document.activeElement === from; frame++) await nextFrame()
}

function pressAgain({ key, code, shiftKey, ctrlKey, altKey, metaKey }: KeyboardEvent): void {
  const target = document.activeElement ?? document.body
  const same = { key, code, shiftKey, ctrlKey, altKey, metaKey, bubbles: true, cancelable: true }
  const isOpen = target.dispatchEvent(new KeyboardEvent('keydown', same))
  target.dispatchEvent(new KeyboardEvent('keyup', same))
  if (!isOpen || !(target instanceof HTMLElement)) return
  if (key === 'Enter' && target.matches('button, a')) target.click()
  if (key.length === 1 && !ctrlKey && !metaKey) document.execCommand('insertText', false, key)
}

export interface HeldKeys {
  /** What they were pressed for is there: opens it by its button, and does there what was pressed. */
  release: (button: HTMLElement) => Promise<void>
  drop: () => void
}

/** From now on keys wait. Escape and Tab give up what one waits for. */
export function holdKeys(onGivenUp: () => void): HeldKeys {
  const held: KeyboardEvent[] = []
  const drop = () => window.removeEventListener('keydown', hold, { capture: true })
  const hold = (press: KeyboardEvent) => {
    if (!press.isTrusted) return
    if (press.key === 'Escape' || press.key === 'Tab') {
      drop()
      onGivenUp()
      return
    }
    press.preventDefault()
    press.stopImmediatePropagation()
    held.push(press)
  }
  window.addEventListener('keydown', hold, { capture: true })
  return {
    drop,
    release: async (button) => {
      button.click()
      await focusMoves(button, 30)
      for (let press = held.shift(); press; press = held.shift()) {
        const from = document.activeElement
        pressAgain(press)
        await focusMoves(from, press.key.length === 1 ? 1 : 10)
      }
      drop()
    },
  }
}
