/** How somebody who speaks it reads out whether a scene plays inside or outside. */
const places: Readonly<Record<string, readonly [inside: string, outside: string]>> = {
  fr: ['intérieur', 'extérieur'],
  de: ['innen', 'außen'],
  it: ['interno', 'esterno'],
  nl: ['binnen', 'buiten'],
  sv: ['interiör', 'exteriör'],
  da: ['interiør', 'eksteriør'],
  nb: ['interiør', 'eksteriør'],
  fi: ['sisällä', 'ulkona'],
  pl: ['wnętrze', 'plener'],
  tr: ['iç', 'dış'],
  ja: ['屋内', '屋外'],
  cmn: ['内景', '外景'],
  ko: ['실내', '실외'],
  ru: ['интерьер', 'натура'],
  el: ['εσωτερικό', 'εξωτερικό'],
  ar: ['داخلي', 'خارجي'],
  he: ['פנים', 'חוץ'],
  hi: ['भीतर', 'बाहर'],
}

export const placeWords = (language: string) => places[language] ?? (['interior', 'exterior'] as const)

const speaks = (language: string, { labels }: { labels: Readonly<Record<string, string>> }) =>
  !labels['language'] || labels['language'] === language

/** Those who speak a language; where nobody does, all of them read it as well as they can. */
export function voicesFor<V extends { labels: Readonly<Record<string, string>> }>(
  language: string,
  voices: readonly V[],
): readonly V[] {
  const speaking = voices.filter((voice) => speaks(language, voice))
  return speaking.length > 0 ? speaking : voices
}

/** Whether somebody speaks it. */
export const isSpoken = (language: string, voices: readonly { labels: Readonly<Record<string, string>> }[]): boolean =>
  voices.some((voice) => speaks(language, voice))
