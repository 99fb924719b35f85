import type { Id } from '#domain/ids'

interface FootnoteRulesProps {
  labels: Readonly<Record<Id, string>>
  /** Where they hold; everywhere unless it is said. */
  within?: string
}

/** A footnote's number comes from the order of the text, so the text doesn't hold it. */
export function FootnoteRules({ labels, within = '' }: FootnoteRulesProps) {
  const rules = Object.entries(labels).map(
    ([id, label]) => `${within} .footnote[data-target="${CSS.escape(id)}"]::before { content: "${label}"; }`,
  )
  return rules.length > 0 && <style>{rules.join('\n')}</style>
}
