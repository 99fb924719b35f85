/*
 * Checks that a narrow, reflowing window is shared between the page and an open side panel without
 * the two overlapping.
 */
import { expect, test } from 'vitest'
import { type WorkspaceLayoutInput, workspaceLayout } from './workspace-layout'

const tablet: WorkspaceLayoutInput = {
  windowWidth: 768,
  narrow: true,
  reflow: true,
  fontSize: 15,
  widthFactor: 0.602,
  textChars: 60,
  marginChars: 15,
  leftSidebar: { width: 320, collapsed: true },
  rightSidebar: { width: 320, collapsed: true },
}

test('on a tablet the lines of the script end where a panel beside it begins', () => {
  const { page, sidePanel } = workspaceLayout({ ...tablet, sidePanel: { open: true } })
  expect(sidePanel.width).toBeGreaterThan(200)
  // The panel takes 0.4 of 768, which is 307.2, and the page gets the other 460.8.
  expect(page!.pageWidth + sidePanel.width).toBeLessThanOrEqual(768)
})
