import { titleCase } from '#domain/document/title-case'

/** A place as reports name it, however its headings are typed: "Tide Office". */
export const locationName = (text: string): string => titleCase(text.trim().replace(/\s+/g, ' '))
