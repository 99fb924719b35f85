/** A place as reports name it, however its headings are typed: "Tide office". */
export function locationName(text: string): string {
  const name = text.trim().replace(/\s+/g, ' ').toLowerCase()
  return name.charAt(0).toUpperCase() + name.slice(1)
}
