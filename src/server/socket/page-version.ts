/**
 * Pages before this version would misread what this server says, or be misread by it. Whoever changes a word between
 * the two so that old pages can't follow raises it to the version in which they can.
 */
export const oldestPage = '3.473.3'

/** Versions are compared number by number; one with a name in place of numbers is a developer's and never too old. */
export const isTooOld = (version: string): boolean => version.localeCompare(oldestPage, 'en', { numeric: true }) < 0
