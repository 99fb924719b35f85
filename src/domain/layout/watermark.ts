/** How far a watermark reaches from the lower left to the upper right, in points: not into the corners. */
export const watermarkLength = ({ width, height }: { width: number; height: number }): number =>
  Math.min(600, 0.85 * Math.hypot(width - 144, height - 144))

/** Whose name a watermark can bear, so that a copy can be traced to them. */
export interface WatermarkPerson {
  name?: string
  email?: string
}

/** What a project wants behind the text of every page, with the names filled in. Nothing for a text that is blank then. */
export function fillWatermark(
  template: string | undefined,
  exporter: WatermarkPerson,
  recipient: WatermarkPerson = exporter,
): string | undefined {
  const people: Readonly<Record<string, WatermarkPerson>> = { exporter, recipient }
  const text = template?.replace(
    /\{\{\s*(exporter|recipient)\.(name|email)\s*\}\}/g,
    (_, who: string, field: keyof WatermarkPerson) => people[who]?.[field] ?? '',
  )
  return text?.replace(/\s+/g, ' ').trim() || undefined
}
