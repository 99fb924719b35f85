import type { AppEvent } from '#page/core'
import { UiKitButton } from '#page/kit'

/** At the head of a panel that tells of one thing: the way to all of them. */
export const BackButton = (way: { tooltip: string; event: AppEvent }) => (
  <UiKitButton variant="quiet" size="xs" icon="phosphor/arrow-left" iconSize={16} {...way} />
)
