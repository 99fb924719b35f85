import { view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** Copies as the keys do: through the field, which knows how its text is to be written down. */
const browserCommand = (command: 'copy' | 'cut') => () => void document.execCommand(command)

export const ClipboardTools = view('editor.components.page.text-format/clipboard', (_props, context) => {
  const { subscribe, translate } = context
  return (
    <UiKitButton
      variant="quiet"
      size={subscribe('narrow-screen?') ? 'touch' : 'sm'}
      icon="phosphor/copy-simple"
      tooltip={{ label: translate('format.copy', 'Copy'), shortcut: { mod: true, key: 'c' }, side: 'top' }}
      disabled={!subscribe('text-selected?')}
      onClick={browserCommand('copy')}
      keepFocus
    />
  )
})
