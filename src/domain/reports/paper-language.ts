/*
 * Gives papers their fixed words and their dates in English or French, by the paper's language and
 * not the reader's. The English text is itself the key: `say` looks it up in the French table or
 * returns it as it is, then fills in its numbered places. Days of the calendar are formatted in
 * UTC so that they can't shift, whereas `momentText` formats a point in time in the zone it is
 * given, or in that of the runtime without one. It works on the formatter's parts, to write the
 * day period in small letters and put a comma where the locale joins date and time with a word.
 */
import type { Day, Time } from '#domain/ids'
import type { DayEntry, ShootingDay } from '#domain/schedule'

// What paper says is the same for everybody on a set, whatever language the application has for them: its project's.

/** All that papers say by themselves, in French. */
const french = {
  'of %1': 'sur %1',
  and: 'et',
  Address: 'Adresse',
  'Advance schedule': 'Lendemain',
  'Advanced Schedule': 'Lendemain',
  'All categories': 'Toutes les catégories',
  'All Days': 'Tous les jours',
  'All Scenes': 'Toutes les scènes',
  Always: 'Toujours',
  'And why': 'Et pourquoi',
  Angle: 'Angle',
  Arrive: 'Arrivée',
  Art: 'Décoration',
  'Assigned Strips': 'Bandes attribuées',
  Attachments: 'Pièces jointes',
  Availability: 'Disponibilité',
  'Available dates': 'Dates disponibles',
  'Available Dates': 'Dates disponibles',
  Background: 'Figuration',
  Base: 'Base',
  'BLK/RHS': 'Répét.',
  'Board %1': 'Plan de travail %1',
  Breaks: 'Pauses',
  Call: 'Convoc.',
  'Call Sheet': 'Feuille de service',
  Camera: 'Image',
  Cast: 'Rôles',
  Category: 'Catégorie',
  'Contact Name': 'Nom du contact',
  contains: 'contient',
  continued: 'suite',
  Crew: 'Équipe',
  'Crew call': "Convocation de l'équipe",
  'Custom Table': 'Tableau libre',
  'D/N': 'J/N',
  Day: 'Jour',
  'Day %1': 'Jour %1',
  'Day %1 of %2': 'Jour %1 sur %2',
  'Day OFF': 'Jour CHÔMÉ',
  'day N of M': 'jour N sur M',
  'Day Out of Days': 'Jours de présence',
  'Day Report': 'Rapport du jour',
  'Day Reports': 'Rapports par jour',
  Department: 'Département',
  'does not contain': 'ne contient pas',
  'Department Notes': "Notes d'équipe",
  Description: 'Description',
  Email: 'E-mail',
  'Ep.': 'Ép.',
  'Episode %1': 'Épisode %1',
  Equipment: 'Matériel',
  'Est. time': 'Durée',
  'Estimated Time': 'Durée estimée',
  filtered: 'filtré',
  'Filtered: %1': 'Filtre : %1',
  'from %1': 'depuis %1',
  Generated: 'Créé le',
  Grip: 'Machinerie',
  'H/M/W': 'HMC',
  has: 'a',
  'has no': "n'a pas de",
  header: 'en-tête',
  high: 'maxi',
  Hold: 'Attente',
  Hospital: 'Hôpital',
  'I/E': 'I/E',
  'incl. %1': 'dont %1',
  is: 'est',
  'is not': "n'est pas",
  'Key contacts': 'Contacts clés',
  'Key Contacts...': 'Contacts clés…',
  Lighting: 'Lumière',
  'Linked resources': 'Ressources liées',
  'Linked Resources': 'Ressources liées',
  Location: 'Lieu',
  Locations: 'Régie',
  low: 'mini',
  'Main Schedule': 'Plan de travail principal',
  'Move from %1 to %2': 'Trajet de %1 à %2',
  Movement: 'Mouvement',
  'Moving times': 'Temps de trajet',
  Name: 'Nom',
  'No image': "Pas d'image",
  'No.': 'N°',
  'Scenes without pages here: %1': 'Scènes sans pages ici : %1',
  Notes: 'Notes',
  'Notes...': 'Notes…',
  'On dates': 'Selon dates',
  'One Line Schedule': 'Plan de travail résumé',
  'One resource is unavailable.': "Une ressource n'est pas disponible.",
  '%1 resources are unavailable.': '%1 ressources ne sont pas disponibles.',
  or: 'ou',
  Other: 'Autres',
  Pages: 'Pages',
  Parking: 'Parking',
  Phone: 'Téléphone',
  PU: 'Départ',
  Qty: 'Nb',
  Quantity: 'Quantité',
  'Rdy @': 'Prêts',
  Remarks: 'Remarques',
  'Resource ID': 'N°',
  'Resource Report': 'Rapport de la ressource',
  Resources: 'Ressources',
  Role: 'Rôle',
  Schedule: 'Plan de travail',
  Screen: 'Écran',
  'Scene removed': 'Scène supprimée',
  'Scene Sides': 'Pages du jour',
  'Screen time': "Durée à l'écran",
  'Script day': 'Jour du récit',
  Set: 'Décor',
  Setup: 'Installation',
  'Setup for strip %1': 'Installation pour la bande %1',
  'Shoot dates': 'Dates de tournage',
  'Shoot Duration': 'Durée de tournage',
  'Shooting Dates': 'Dates de tournage',
  'Shot List': 'Découpage',
  Shots: 'Plans',
  Sound: 'Son',
  'Start Work': 'Début',
  'Start Work Finish': 'Début et fin',
  Status: 'Statut',
  Storyboard: 'Storyboard',
  Strip: 'Bande',
  'Strip #%1': 'Bande n° %1',
  'Strip Board': 'Plan de travail',
  'Strip Report': 'Rapport de la bande',
  'Strip Reports': 'Rapports par bande',
  Strips: 'Bandes',
  sunrise: 'lever',
  sunset: 'coucher',
  Synopsis: 'Synopsis',
  Table: 'Tableau',
  Text: 'Texte',
  'Their script was deleted, or whoever made these pages may not read it.':
    'Leur scénario a été supprimé, ou la personne qui a créé ces pages ne peut pas le lire.',
  'This day is overscheduled.': 'Cette journée est surchargée.',
  Time: 'Heure',
  'setup %1': 'installation %1',
  'One strip is not scheduled.': "Une bande n'est pas encore planifiée.",
  '%1 strips are not scheduled.': '%1 bandes ne sont pas encore planifiées.',
  'Scheduled on another board: %1.': 'Planifiées sur un autre plan : %1.',
  'Sums are of whole days.': 'Les totaux sont ceux des jours entiers.',
  'Total Days': 'Jours',
  'Total estimated time': 'Durée totale estimée',
  'Total shoot duration': 'Durée totale de tournage',
  Transport: 'Transport',
  Travel: 'Trajet',
  'travel %1': 'trajet %1',
  Type: 'Type',
  Unavailable: 'Indisponible',
  Unknown: 'Inconnue',
  'Unnamed resource': 'Ressource sans nom',
  Unscheduled: 'Non planifiée',
  Untitled: 'Sans titre',
  'Untitled board': 'Plan sans titre',
  'Untitled scene': 'Scène sans titre',
  'Untitled shot': 'Plan sans titre',
  'Upload image': 'Importer une image',
  Wardrobe: 'Costumes',
  Weather: 'Météo',
  'What everybody has to know': 'Ce que tout le monde doit savoir',
  Work: 'Travail',
  'Work duration': 'Durée du travail',
  'Work Finish': 'Fin',
  '%1 with Changes': '%1 avec modifications',
  '%1 scene': '%1 scène',
  '%1 scenes': '%1 scènes',
  '%1 script pages': '%1 pages de scénario',
  '%1 shoot day': '%1 jour de tournage',
  '%1 shoot days': '%1 jours de tournage',
} as const

/**
 * Only texts with a French entry can be said, so a new one has to be added to the table before it
 * compiles. Changing a key changes what English papers print. The types don't compare
 * placeholders: a translation needs the same `%1` and `%2` as its key.
 */
export type PaperText = keyof typeof french

/**
 * The list exists at runtime, and the type below is derived from it, so the two can't drift apart.
 */
export const paperLanguageIds = ['en', 'fr'] as const
/**
 * `paperLanguages` must have an entry for each id, which the compiler checks. It doesn't check the
 * comparisons with 'fr' in `languageOf` and `momentText`: there any other id gets English, so a
 * third language needs a branch in both.
 */
export type PaperLanguageId = (typeof paperLanguageIds)[number]

/**
 * Everything here takes plain values and returns finished text, so callers need neither locale nor
 * time zone.
 */
export interface PaperLanguage {
  id: PaperLanguageId
  /**
   * The first argument goes to `%1`, the second to `%2`. Their number isn't checked against the
   * text: a place without an argument stays in it as written.
   */
  say: (text: PaperText, ...args: readonly (string | number)[]) => string
  /** Mon, May 4, 2026 */
  date: (date: Day) => string
  /** Monday, May 4, 2026 */
  longDate: (date: Day) => string
  /** Mon */
  weekday: (date: Day) => string
  /** May 4 – 10, 2026 */
  week: (from: Day, to: Day) => string
}

/**
 * Builds the formatters once and keeps them in the returned functions, as making one costs far
 * more than using it.
 */
function languageOf(id: PaperLanguageId): PaperLanguage {
  // `Date.parse` reads a date without a time as midnight UTC. Formatted in a zone west of it,
  // 2026-05-04 would come out as May 3, so the zone is fixed here for all formats of days.
  const format = (options: Intl.DateTimeFormatOptions) =>
    new Intl.DateTimeFormat(id === 'fr' ? 'fr-FR' : 'en-US', { ...options, timeZone: 'UTC' })
  // `format` can be taken off its formatter because `Intl` hands it out already bound.
  const dates = (options: Intl.DateTimeFormatOptions) => {
    const { format: text } = format(options)
    // A string that is no date parses to NaN, on which the formatter throws a RangeError rather
    // than printing something wrong.
    return (date: Day) => text(Date.parse(date))
  }
  // `as const` keeps 'numeric' a literal; as a mere string it wouldn't be accepted as an option.
  const day = { day: 'numeric', year: 'numeric' } as const
  // The formatter itself is kept, as `formatRange` is a method that has to be called on it. It
  // writes what both days share only once: May 4 – 10, 2026.
  const week = format({ ...day, month: 'short' })
  return {
    id,
    // Places are filled one after the other: 'Day %1 of %2' with 3 and 20 becomes 'Jour %1 sur
    // %2', 'Jour 3 sur %2', 'Jour 3 sur 20'. The replacement is a function so that a `$&` or `$1`
    // in a name is printed as it stands and not read as a pattern. `%1` would also match the
    // beginning of `%10`, so a text can have nine places at most.
    say: (text, ...args) =>
      args.reduce<string>(
        (filled, arg, index) => filled.replaceAll(`%${index + 1}`, () => String(arg)),
        id === 'fr' ? french[text] : text,
      ),
    date: dates({ ...day, weekday: 'short', month: 'short' }),
    longDate: dates({ ...day, weekday: 'long', month: 'long' }),
    weekday: dates({ weekday: 'short' }),
    // What is set in the paper's face has no narrow blanks.
    week: (from, to) => week.formatRange(Date.parse(from), Date.parse(to)).replace(/\s/g, ' '),
  }
}

/**
 * Both are made when the module loads and are shared from then on; they hold no state that a call
 * changes.
 */
export const paperLanguages: Readonly<Record<PaperLanguageId, PaperLanguage>> = {
  en: languageOf('en'),
  fr: languageOf('fr'),
}

/**
 * A day off shows neither number nor count, whatever the entry says. Without a shooting day the
 * label is the counted one: number 3 and count 20 give 'Day 3 of 20'.
 */
export const dayLabel = (
  { say }: PaperLanguage,
  { number, count }: Pick<DayEntry, 'number' | 'count'>,
  { dayOff }: Partial<ShootingDay> = {},
) => (dayOff ? say('Day OFF') : say('Day %1 of %2', number, count))

/** May 1, 2026, 9:40 am */
export const momentText = (time: Time, timeZone?: string, language: PaperLanguageId = 'en'): string =>
  new Intl.DateTimeFormat(language === 'fr' ? 'fr-FR' : 'en-US', {
    month: 'long',
    day: 'numeric',
    year: 'numeric',
    hour: 'numeric',
    minute: '2-digit',
    timeZone,
  })
    .formatToParts(time)
    .map(({ type, value }) =>
      type === 'dayPeriod' ? value.toLowerCase() : value.replace(/^ (at|à) $/, ', ').replace('\u202f', ' '),
    )
    .join('')
