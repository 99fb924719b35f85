import { papers, type Run } from '#domain/layout'
import { entitiesOf } from '#domain/schedule'
import type { Box, Section } from '../pages'
import type { PaperText } from '../paper-language'
import type { PaperSource } from '../paper-source'
import { ink, sign, signs, words } from './ink'

export interface FrameTexts {
  /** Behind the application's name: "Strip Board". */
  title: PaperText
  footer: string
  /** What the paper leaves out: it stands on all its pages. */
  filter?: string
  /** Which of several boards it is of. */
  unit?: string
  /** Of the dot before the footer: "#rrggbb". */
  color?: string
  isLandscape?: boolean
}

const space = (height: number): Box => ({ kind: 'stack', boxes: [], padding: [height / 2, 0] })

export type FrameSource = Pick<PaperSource, 'document' | 'projectName' | 'scripts' | 'generatedAt' | 'language'>

/** The project, and its film where the schedule is of a single one. */
function owner({ document, projectName, scripts }: FrameSource): Run[] {
  const versions = entitiesOf(document, 'schedule/script-version', document.production?.['scriptVersions'])
  const films = new Set(versions.map(({ scriptId }) => scripts[scriptId]?.title.trim()))
  const [film] = films
  return [
    { text: projectName, bold: true },
    ...(film && films.size === 1 && film !== projectName ? [{ text: `  ${film}` }] : []),
  ]
}

/** The page that all reports share: whose it is and what, when it was made, and which page of how many. */
export function reportPage(source: FrameSource, texts: FrameTexts, content: Box): Section {
  const { title, unit, color, isLandscape } = texts
  const footer = [texts.footer, filterNote(source, texts)].filter(Boolean).join('\u00a0\u00a0')
  const { width, height } = papers.letter
  const muted = { size: 9.75, leading: 15, color: ink.muted }
  const heading: Box = {
    kind: 'columns',
    widths: [{ share: 1 }, 180],
    gap: 12,
    boxes: [
      {
        kind: 'stack',
        boxes: [
          words([...owner(source), ...(unit ? [{ text: `  ${unit}` }] : [])], {
            isWritten: true,
            size: 11.25,
            leading: 15,
            mostLines: 1,
          }),
          {
            kind: 'columns',
            widths: [10.5, { share: 1 }],
            gap: 4.5,
            boxes: [
              { ...sign(signs.velmora, 10.5, '#7758d4'), padding: [2.25, 0] },
              words(`Velmora ${source.language.say(title)}`, muted),
            ],
          },
        ],
      },
      words(`${source.language.say('Generated')}\n${source.generatedAt}`, { ...muted, align: 'right' }),
    ],
    padding: [3, 0],
    ruleBelow: ink.text,
  }
  const footOf = (page: number, pages: number): Box => ({
    kind: 'columns',
    widths: [...(color ? [6] : []), { share: 1 }, 60],
    gap: 4.5,
    boxes: [
      ...(color ? [{ ...sign(signs.dot, 6, color), padding: [3, 0] as const }] : []),
      words(footer, { color: ink.muted, leading: 12, mostLines: 1 }),
      words(`${page} / ${pages}`, { color: ink.muted, leading: 12, align: 'right' }),
    ],
    padding: [6, 0],
    ruleAbove: ink.rule,
  })
  return {
    ...(isLandscape ? { width: height, height: width } : { width, height }),
    margins: { top: 21, right: 30, bottom: 51, left: 30 },
    head: () => ({ kind: 'stack', boxes: [heading, space(9)] }),
    foot: (page, pages) => ({
      kind: 'stack',
      boxes: [space(9), footOf(page, pages)],
    }),
    content,
  }
}

const filterNote = ({ language }: Pick<FrameSource, 'language'>, { filter }: Pick<FrameTexts, 'filter'>) =>
  filter && language.say('Filtered: %1', filter)

/** `beside`: what holds for all that follows. */
export const pageTitle = (text: string, beside?: string): Box => {
  const runs = [{ text, bold: true }, ...(beside ? [{ text: `  ${beside}`, color: ink.muted }] : [])]
  return words(runs, { size: 13.5, leading: 18, padding: [3, 0], staysWithNext: true })
}

/** The same of a paper that leaves out something. */
export const filteredTitle = (source: FrameSource, text: string, choice: Pick<FrameTexts, 'filter'>): Box =>
  pageTitle(text, filterNote(source, choice))
