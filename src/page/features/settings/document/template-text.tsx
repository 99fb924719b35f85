/*
 * Shows a template text with sample values in place of its variables. The template is cut up by
 * renderHeaderFooterTemplate; known variables become coloured chips, and the other pieces stay
 * plain text.
 */
import { Fragment } from 'react'
import { type HeaderFooterVariable, renderHeaderFooterTemplate } from '#domain/layout'
import { type Translate, view } from '#page/core'
import { colorClasses, useTooltip } from '#page/kit'

/**
 * The English description is part of the translation key, as in `variable.Script title`, so
 * rewording it loses its translations.
 */
export const variableName = ({ description }: HeaderFooterVariable, translate: Translate): string =>
  translate(`variable.${description}`, description)

/**
 * Shows the sample, with the variable's name in the tooltip. Violet stands in where no colour is
 * given.
 */
const Chip = view<{ variable: HeaderFooterVariable }>('settings/chip', ({ variable }, { translate }) => (
  <span
    className={`tw:rounded-sm tw:px-1 ${colorClasses(variable.color ?? 'violet').background}`}
    {...useTooltip(variableName(variable, translate))}
  >
    {variable.sample}
  </span>
))

/** A text with its variables as they will look. */
export const TemplateText = ({ text }: { text: string }) =>
  renderHeaderFooterTemplate(
    text,
    (variable) => (typeof variable === 'string' ? variable : <Chip variable={variable} />),
    (plain) => plain,
  ).map((piece, index) => <Fragment key={index}>{piece}</Fragment>)
