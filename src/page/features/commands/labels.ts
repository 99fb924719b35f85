/** Every verb with every thing, the verbs outermost: "Show Scripts", "Show Documents", "Browse Scripts" … */
export const combinations = (...parts: readonly (readonly string[])[]): string[] =>
  parts.reduce<string[]>(
    (labels, words) => labels.flatMap((label) => words.map((word) => `${label} ${word}`.trim())),
    [''],
  )
