import type { ViewContext } from '#page/core'
import { formatDatePlain } from '#page/kit'
import type { Distribution, DistributionKind } from '#protocol'

export const kindLabels: Readonly<Record<DistributionKind, string>> = {
  script: 'Script',
  sides: 'Scene Sides',
  'call-sheet': 'Call Sheet',
  oneliner: 'One Line Schedule',
  'shot-list': 'Shot List',
  storyboard: 'Storyboard',
}

type Speaker = Pick<ViewContext, 'translate'>

/** What it is, and of which day. */
export function shortName({ translate }: Speaker, { kind, date, createdAt }: Distribution): string {
  const label = translate(`distribution.kind.${kind}`, kindLabels[kind])
  return `${label} - ${formatDatePlain(date === undefined ? createdAt : new Date(`${date}T12:00`))}`
}

/** As its readers know it, once it was sent. */
export const nameOf = (context: Speaker, distribution: Distribution): string =>
  distribution.subject || shortName(context, distribution)

export const namesOf = (context: Speaker, papers: readonly Distribution[]): string =>
  [...new Set(papers.map((paper) => nameOf(context, paper)))].join(', ')
