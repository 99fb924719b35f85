/** What voices say when somebody wants to know them, in their own language. */
const samples: Readonly<Record<string, string>> = {
  en: 'Is it coming back? It always has. That is not what I asked.',
  fr: 'Est-ce que la mer revient ? Elle revient toujours. Ce n’est pas ma question.',
  de: 'Kommt das Meer zurück? Es kommt immer. Danach habe ich nicht gefragt.',
  es: '¿Vuelve el mar? Siempre vuelve. No es lo que he preguntado.',
  it: 'Torna il mare? Torna sempre. Non è quello che ho chiesto.',
  pt: 'O mar volta? Volta sempre. Não foi isso que perguntei.',
  nl: 'Komt de zee terug? Die komt altijd terug. Dat vroeg ik niet.',
  sv: 'Kommer havet tillbaka? Det gör det alltid. Det var inte det jag frågade.',
  da: 'Kommer havet tilbage? Det gør det altid. Det var ikke det, jeg spurgte om.',
  nb: 'Kommer havet tilbake? Det gjør det alltid. Det var ikke det jeg spurte om.',
  fi: 'Palaako meri? Se palaa aina. En kysynyt sitä.',
  pl: 'Czy morze wróci? Zawsze wraca. Nie o to pytałem.',
  tr: 'Deniz geri geliyor mu? Hep gelir. Sorduğum bu değildi.',
  ja: '海は戻ってくるの。いつも戻ってくる。そんなことは聞いていない。',
  cmn: '海会回来吗？它总会回来的。我问的不是这个。',
  ko: '바다가 돌아올까? 늘 돌아와. 그걸 물은 게 아니야.',
  ru: 'Море вернётся? Оно всегда возвращается. Я не об этом спросил.',
  el: 'Θα γυρίσει η θάλασσα; Πάντα γυρίζει. Δεν ρώτησα αυτό.',
  ar: 'هل سيعود البحر؟ إنه يعود دائما. لم أسأل عن هذا.',
  he: 'הים יחזור? הוא תמיד חוזר. לא על זה שאלתי.',
  hi: 'क्या समुद्र लौटेगा? वह हमेशा लौटता है। मैंने यह नहीं पूछा था।',
}

/**
 * The default only covers a missing language; the fallback after it covers those that the table
 * lacks. Keys must match exactly: "de" finds the German sample, while "de-AT" or "zh" gets the
 * English one, since Mandarin stands under "cmn". The English entry has to stay in the table,
 * because the exclamation mark only silences the type checker, and without that entry callers
 * would get undefined instead of a string.
 */
export const sampleIn = (language = 'en'): string => samples[language] ?? samples['en']!
