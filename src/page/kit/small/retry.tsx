import { view } from '#page/core'
import { UiKitButton } from '../button/kit-button'

interface UiRetryProps {
  text: string
  onRetry: () => void
}

/** In place of what could not be shown; all around it goes on. */
export const UiRetry = view<UiRetryProps>('kit/ui-retry', ({ text, onRetry }, { translate }) => (
  <div role="alert" className="kit-retry tw:flex tw:flex-col tw:items-start tw:gap-2 tw:text-muted-foreground">
    <p>{text}</p>
    <UiKitButton variant="outline" size="sm" label={translate('wing.again', 'Try again')} onClick={onRetry} />
  </div>
))
