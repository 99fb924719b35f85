/*
 * Offers selecting by taps, copying and cutting as buttons. Copying needs selected text, while
 * cutting appears only for a block selection in a topic that can be edited.
 */
import { event, view } from '#page/core'
import { UiKitButton } from '#page/kit'

/** Copies as the keys do: through the field, which knows how its text is to be written down. */
const browserCommand = (command: 'copy' | 'cut') => () => void document.execCommand(command)

export const ClipboardTools = view('workspace/clipboard-tools', (_props, context) => {
  const { subscribe, translate } = context
  // `keepFocus` is needed by copy and cut: the browser's command works on the selection that has
  // the focus, so a button that took it would leave nothing to copy.
  const shared = {
    variant: 'quiet',
    size: subscribe('narrow-screen?') ? 'touch' : 'sm',
    keepFocus: true,
  } as const
  // Compared with true to get a plain boolean; the button sends its opposite, so a press while it
  // is on sends `on: false`.
  const isTapping = subscribe('extends-by-taps') === true
  return (
    <>
      <UiKitButton
        {...shared}
        icon="phosphor/cursor-text"
        className="tw:hidden tw:touch:inline-flex"
        tooltip={translate('format.select', 'Select')}
        pressed={isTapping}
        event={event('extend-by-taps', { on: !isTapping })}
      />
      <UiKitButton
        {...shared}
        icon="phosphor/copy-simple"
        tooltip={{ label: translate('format.copy', 'Copy'), shortcut: { mod: true, key: 'c' }, side: 'top' }}
        disabled={!subscribe('text-selected?')}
        onClick={browserCommand('copy')}
      />
      {subscribe('block-selected?') && subscribe('can-edit-topic?') && (
        <UiKitButton
          {...shared}
          icon="phosphor/scissors"
          tooltip={{ label: translate('format.cut', 'Cut'), shortcut: { mod: true, key: 'x' }, side: 'top' }}
          onClick={browserCommand('cut')}
        />
      )}
    </>
  )
})
