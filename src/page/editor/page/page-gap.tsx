/*
 * Fills the space between two pages and sets its height. Both depend on the condensed setting:
 * condensed, there is only a perforation; otherwise the notes and footer of the page that ends
 * stand above it, and the header of the next page below.
 */
import { type PageBreak, paperWords } from '#domain/layout'
import { view } from '#page/core'
import { PageHeader } from './page-header'
import { PageNotes } from './page-notes'
import { pageGapLines } from './paragraph-box'
import { SceneNumber } from './scene-number'

/**
 * With 3 lines left and a speaker, the full gap is 12 + 3 + 1 lines, so calc(16 * var(--line)).
 * Condensed it is 2 lines, whatever the page break holds.
 */
export const gapHeight = (pageBreak: PageBreak, condensed: boolean) =>
  `calc(${pageGapLines(pageBreak, condensed)} * var(--line))`

/** What lies between the text of two pages: the foot of one, the perforation, the head of the next. */
export const PageGapContent = view<{ pageBreak: PageBreak }>(
  'editor/page-gap-content',
  ({ pageBreak }, { subscribe }) => {
    const { speaker, sceneMarker, linesLeft, page, pageNumber, nextPage, nextPageNumber } = pageBreak
    if (subscribe('condensed-pages?')) return <span className="page-perforation" style={{ top: '50%' }} />
    // Places count from the end of the page's full text height, so the lines left empty are added
    // first: with 3 left, at(6) is 9 lines down. The largest place used is 10, which stays within
    // the 12 lines of gapLines.
    const at = (line: number) => ({ top: `calc(${linesLeft + line} * var(--line))` })
    // Scene marks need both a scene that runs across the break and the draft's setting for them.
    const goesOn = sceneMarker && subscribe('draft-settings').page?.continuedMarks
    return (
      <>
        {speaker && <span className="page-more">{paperWords.more}</span>}
        <span className="page-edge" style={at(0)}>
          <PageNotes page={page} />
        </span>
        {goesOn && (
          <span className="page-edge page-scene-ends" style={at(1)}>
            {paperWords.sceneEnds}
          </span>
        )}
        <span className="page-perforation" style={at(6)} />
        <span className="page-edge" style={at(2)}>
          <PageHeader row="footer" page={page} number={pageNumber} />
        </span>
        <span className="page-edge" style={at(9)}>
          <PageHeader row="header" page={nextPage} number={nextPageNumber} />
        </span>
        {goesOn && (
          <span className="page-edge" style={at(10)}>
            <SceneNumber sceneId={sceneMarker} />
            {paperWords.sceneGoesOn}
          </span>
        )}
        {speaker && (
          <span className="page-contd">
            {speaker} {paperWords.contd}
          </span>
        )}
      </>
    )
  },
)

/**
 * The height comes from the same condensed flag that the content reads; if the two differed, the
 * parts would not fit the space.
 */
export const PageGap = view<{ pageBreak: PageBreak }>('editor/page-gap', ({ pageBreak }, { subscribe }) => (
  <span className="page-break no-sel" style={{ height: gapHeight(pageBreak, subscribe('condensed-pages?')) }}>
    <PageGapContent pageBreak={pageBreak} />
  </span>
))
