/** "mara.lind@example.org" is called Mara Lind until somebody says otherwise. */
export function guestName(email: string): string {
  const [, first, last] = /^([^@.]+)(?:\.([^@]*))?@/.exec(email) ?? []
  const capital = (part: string) => part.charAt(0).toUpperCase() + part.slice(1)
  return first
    ? [first, last]
        .filter(Boolean)
        .map((part) => capital(part!))
        .join(' ')
    : email
}
