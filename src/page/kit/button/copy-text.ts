/** Puts a text into the clipboard; false when the browser refused. */
export async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    const box = document.createElement('textarea')
    box.value = text
    box.style.cssText = 'position:fixed;opacity:0'
    const focused = document.activeElement
    // Beside the focus: a dialog makes everything outside itself unreachable, also for the selection.
    ;(focused?.closest('dialog') ?? document.body).append(box)
    box.select()
    const done = document.execCommand('copy')
    box.remove()
    if (focused instanceof HTMLElement) focused.focus()
    return done
  }
}
