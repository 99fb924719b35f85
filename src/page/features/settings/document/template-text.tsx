import { view } from '#page/core'
import { colorClasses, useTooltip } from '#page/kit'
import { type PageVariable, pageVariables, templatePieces } from './variables'

const Chip = ({ variable }: { variable: PageVariable }) => (
  <span
    className={`tw:rounded-sm tw:px-1 ${colorClasses(variable.color ?? 'violet').background}`}
    {...useTooltip(variable.description)}
  >
    {variable.sample}
  </span>
)

/** A text with its variables as they will look. */
export const TemplateText = view<{ text: string }>('editor.components.settings/template', ({ text }, { translate }) => {
  const variables = new Map(pageVariables(translate).map((variable) => [variable.text, variable]))
  return templatePieces(text).map((piece, index) => {
    const variable = piece.variable ? variables.get(piece.text) : undefined
    return variable ? <Chip key={index} variable={variable} /> : piece.text
  })
})
