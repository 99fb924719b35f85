/** The times of day that a scene heading may end in, and which other one they look like on film. */
const times: readonly (readonly [english: string, french: string, looksLike?: string])[] = [
  ['DAY', 'JOUR'],
  ['NIGHT', 'NUIT'],
  ['AFTERNOON', 'APRÈS-MIDI', 'DAY'],
  ['MORNING', 'MATIN'],
  ['EVENING', 'SOIR'],
  ['LATER', 'PLUS TARD'],
  ['MOMENTS LATER', 'QUELQUES INSTANTS PLUS TARD'],
  ['CONTINUOUS', 'CONTINU'],
  ['SAME TIME', 'AU MÊME MOMENT'],
  ['THE NEXT DAY', 'LE LENDEMAIN'],
  ['SUNRISE', 'LEVER DE SOLEIL'],
  ['SUNDOWN', 'COUCHER DU SOLEIL', 'SUNSET'],
  ['SAME', 'MÊME MOMENT'],
  ['SOON AFTER', 'PEU APRÈS'],
  ['LATE NIGHT', 'TARD DANS LA NUIT', 'NIGHT'],
  ['LATE AFTERNOON', "FIN D'APRÈS-MIDI", 'DAY'],
  ['DAWN', 'AUBE', 'SUNRISE'],
  ['DUSK', 'CRÉPUSCULE', 'SUNSET'],
  ['SUNSET', 'COUCHER DE SOLEIL'],
  ['NOON', 'MIDI', 'DAY'],
  ['NEXT DAY', 'LENDEMAIN'],
  ['NEXT MORNING', 'LENDEMAIN MATIN'],
  ['THE NEXT MORNING', 'LE LENDEMAIN MATIN'],
  ['MAGIC HOUR', 'HEURE MAGIQUE', 'SUNSET'],
]

/** Where a document has no list of its own, its writers are offered these. */
export const usualTimesOfDay = (language: string): readonly string[] =>
  times.map(([english, french]) => (language === 'fr' ? french : english))

/** French capitals are typed with their accents or without. */
const plain = (text: string) =>
  text.trim().toLowerCase().normalize('NFD').replace(/\p{M}/gu, '').replaceAll('’', "'").replace(/\s+/g, ' ')

const known = new Map(times.flatMap((time) => [time[0], time[1]].map((name) => [plain(name), time] as const)))

export const isTimeOfDay = (text: string): boolean => known.has(plain(text))

/** What a time is called in all languages, then what it looks like, in lower case. */
export function namesOfTime(text: string): readonly string[] {
  const [english, french, looksLike] = known.get(plain(text)) ?? []
  if (!english || !french) return [text.trim().toLowerCase()]
  return [english.toLowerCase(), french.toLowerCase(), ...(looksLike ? namesOfTime(looksLike) : [])]
}

const byDay = /\b(?:day|morning|noon|afternoon|jour|journee|matin|matinee|midi|lendemain(?! (?:soir|nuit)))\b/
const byNight = /\b(?:night|midnight|evening|nuit|minuit|soir|soiree)\b/

/** What a scene is shot by; nothing where both will do, as at dusk. */
export function lightOf(timeOfDay: string): 'day' | 'night' | undefined {
  const text = plain(timeOfDay)
  if (byDay.test(text)) return 'day'
  return byNight.test(text) ? 'night' : undefined
}
