/*
 * Joins two small outlined buttons into one group.
 */
import { ButtonGroup } from '../parts/button-group'
import { UiKitButton, type UiKitButtonProps } from './kit-button'

/**
 * Spread after the fixed props: a step decides what a press does and when it is off, while its
 * type keeps it from changing the look.
 */
type Step = Pick<UiKitButtonProps, 'tooltip' | 'disabled' | 'event' | 'onClick'>

/** To the one before and the next one. */
export const StepButtons = ({ back, forth, className }: { back: Step; forth: Step; className?: string }) => (
  <ButtonGroup {...(className && { className })}>
    <UiKitButton variant="outline" size="sm" className="tw:text-icon" icon="phosphor/caret-left" {...back} />
    <UiKitButton variant="outline" size="sm" className="tw:text-icon" icon="phosphor/caret-right" {...forth} />
  </ButtonGroup>
)
