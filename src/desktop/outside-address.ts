const schemes = new Set(['https:', 'http:', 'mailto:'])

/** Only what the page itself may link to is opened by the system: any other address could start a program. */
export const mayOpenOutside = (url: string): boolean => URL.canParse(url) && schemes.has(new URL(url).protocol)
