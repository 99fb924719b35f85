import type { Page } from '@playwright/test'
import type { AppEvent } from '#page/core/types'

/** Sends events to the page, in one go. */
export const send = (page: Page, ...sent: AppEvent[]): Promise<void> =>
  page.evaluate((arrived) => {
    for (const event of arrived) window.system.dispatch(event as AppEvent)
  }, sent)
