const firstLetters = /(?<![\p{L}\p{M}\p{N}'’])\p{L}|(?<=(?<!\p{L})[dlo]['’])\p{L}/gu
/** French names of places and people have them in small letters. */
const particles = /(?<=\s)(?:(?:De|Du|Des|La|Le|Les|À|Au|Aux|Et)(?=\s)|[DL](?=['’]))/gu

/** A name as lists have it, however headings and cues shout it: "Tide Office", "Port de Pêche", "Voiture d'Anna". */
export const titleCase = (text: string): string =>
  text
    .toLowerCase()
    .replace(firstLetters, (letter) => letter.toUpperCase())
    .replace(particles, (word) => word.toLowerCase())
