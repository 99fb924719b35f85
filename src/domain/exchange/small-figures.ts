const signs: Readonly<Record<string, string>> = {
  superscript: '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁼⁽⁾',
  subscript: '₀₁₂₃₄₅₆₇₈₉₊₋₌₍₎',
}

/** Small figures have signs of their own; letters, as in "1st", stay on the line. */
export function smallFigures(text: string, size: string | null | undefined): string {
  const own = signs[size ?? '']
  return own && /^[\d+−=()-]+$/.test(text)
    ? text.replace(/./g, (sign) => own['0123456789+-=()'.indexOf(sign.replace('−', '-'))]!)
    : text
}
