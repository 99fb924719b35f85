/**
 * One "@", a dot behind it, and no sign by which a mail program would read something else than the whole as the address,
 * such as in "x<other@example.org>".
 */
export const isMailAddress = (text: string | undefined): text is string =>
  text !== undefined && /^[^\s@,;:<>()[\]\\"]+@[^\s@,;:<>()[\]\\".]+(?:\.[^\s@,;:<>()[\]\\".]+)+$/.test(text)
