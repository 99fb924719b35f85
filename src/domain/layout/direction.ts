/** Letters that run from the right to the left. */
export const leftward = /[\p{Script=Arabic}\p{Script=Hebrew}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}]/u

/** Whether a text runs from the right: its first letter says so. */
export const runsFromTheRight = (text: string): boolean => leftward.test(/\p{L}/u.exec(text)?.[0] ?? '')

/** How far from the left a text stands that is set in from the right. */
export const indentFromTheRight = (indent: number, width: number, pageWidth: number): number =>
  Math.max(0, pageWidth - indent - width)
