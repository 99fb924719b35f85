import { view } from '#page/core'
import { dispatchAll, type Events } from '../action'
import { UiKitButton, type UiKitButtonProps } from './kit-button'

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

interface UiCopyButtonProps extends Omit<UiKitButtonProps, 'event' | 'onClick' | 'value'> {
  text: string
  /** Dispatched once the text is in the clipboard, in place of the usual notice. */
  events?: Events
}

/** Copies a text and says so. */
export const UiCopyButton = view<UiCopyButtonProps>(
  'editor.components.ui.button/copy',
  ({ text, events, ...button }, { dispatch, translate }) => {
    const copy = async () => {
      if (await copyText(text))
        dispatchAll(
          dispatch,
          events ?? [
            'add-toast',
            {
              bubble: true,
              icon: 'phosphor/check',
              text: translate('copy.done', 'Copied to clipboard'),
              duration: 2000,
            },
          ],
        )
      else
        dispatch([
          'add-toast',
          {
            kind: 'error',
            text: translate('copy.failed', 'The browser did not let us copy this. Select and copy it by hand.'),
          },
        ])
    }
    return <UiKitButton variant="outline" icon="phosphor/copy-simple" {...button} onClick={copy} />
  },
)
