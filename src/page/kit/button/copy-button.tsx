import { type Dispatch, event, type Translate, view } from '#page/core'
import { dispatchAll, type Events } from '../action'
import { copyText } from './copy-text'
import { UiKitButton, type UiKitButtonProps } from './kit-button'

/** Copies a text; the events, or the usual notice, come only once it is in the clipboard. */
export async function copyAndTell(
  { dispatch, translate }: { dispatch: Dispatch; translate: Translate },
  text: string,
  events?: Events,
): Promise<void> {
  const copied = await copyText(text)
  if (copied && events) return dispatchAll(dispatch, events)
  dispatch(
    event(
      'add-toast',
      copied
        ? { bubble: true, icon: 'phosphor/check', text: translate('copy.done', 'Copied to clipboard'), duration: 2000 }
        : {
            kind: 'error',
            text: translate('copy.failed', 'The browser did not let us copy this. Select and copy it by hand.'),
          },
    ),
  )
}

interface UiCopyButtonProps extends Omit<UiKitButtonProps, 'event' | 'onClick' | 'value'> {
  /** Without a text it copies the address of the page. */
  text?: string
  /** Added to that address. */
  query?: Readonly<Record<string, string>>
  /** Dispatched once the text is in the clipboard, in place of the usual notice. */
  events?: Events
}

/** Copies a text or the way to this page, and says so. */
export const UiCopyButton = view<UiCopyButtonProps>(
  'kit/ui-copy-button',
  ({ text, query = {}, events, ...button }, context) => {
    const pageAddress = () => {
      const address = new URL(location.pathname, context.env.clientConfig?.webUrl ?? location.origin)
      address.search = new URLSearchParams(query).toString()
      return address.href
    }
    return (
      <UiKitButton
        variant="outline"
        icon="phosphor/copy-simple"
        {...button}
        onClick={() => copyAndTell(context, text ?? pageAddress(), events)}
      />
    )
  },
)
