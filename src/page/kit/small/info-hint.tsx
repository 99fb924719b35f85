import type { ReactNode } from 'react'
import { UiIcon } from '../icon/icon'
import { useTooltip } from '../tooltip/tip'

/** A sign beside a label that explains it. */
export const InfoHint = ({ text }: { text: ReactNode }) => (
  <button
    type="button"
    aria-label={typeof text === 'string' ? text : undefined}
    className="tw:finger tw:inline-flex tw:rounded-full tw:align-middle tw:text-icon tw:hover:text-foreground"
    {...useTooltip({ label: text, maxWidth: 256 })}
  >
    <UiIcon icon="phosphor/info" />
  </button>
)
