/** Everything that wants room beside the page, and what the page would like to have; lengths in px. */
export interface WorkspaceLayoutInput {
  windowWidth: number
  narrow: boolean
  /** Lines run to the window's edge instead of keeping the page's width. */
  reflow: boolean
  fontSize: number
  /** Width of a character in em. */
  widthFactor: number
  /** Characters in a line, and between the paper's edge and the first of them. */
  textChars: number
  marginChars: number
  leftSidebar: { width: number; collapsed: boolean }
  rightSidebar: { width: number; collapsed: boolean }
  /** The review of a merge: both sidebars' rules differ there. */
  mergeReview?: boolean
  twoColumns?: boolean
  noCentering?: boolean
  commentMarginWanted?: boolean
  /** `wanted`: how wide the writer drew it. */
  sidePanel?: { open: boolean; wanted?: number }
}

/** What every page view draws with. */
export interface PageBox {
  fontSize: number
  /** Em in a line. */
  lineFactor: number
  /** How much the page was scaled to fit; absent at full size. */
  renderScale?: number
  scaledDown?: boolean
  pageWidth: number
  textWidth: number
  leftMargin: number
  leftMarginChars?: number
  rightMargin: number
  rightMarginPadding: number
  columnRatio: number
  narrowCenter?: boolean
  commentMarginHidden?: boolean
  /** Characters in a line where lines run to the window's edge. */
  reflowChars?: number
}

export interface SpaceBeside {
  width: number
  pageOffset: number
  commentMargin?: { shown: boolean; displaced: boolean; width: number }
}

export interface SidePanelBox {
  width: number
  fittedWidth: number
  fits: boolean
}

export interface WorkspaceLayout {
  outcome: 'too-narrow' | 'full-size' | 'fitted'
  page?: PageBox
  leftSpace: SpaceBeside
  rightSpace: SpaceBeside
  sidePanel: SidePanelBox
}

/** Characters across the sheet, margins included. */
const sheetChars = 85
const commentMargin = 352
const panelShare = 0.33
const usualPanelShare = 0.4
const columnGap = 32

const clamp = (low: number, value: number, high: number) => Math.max(low, Math.min(value, high))

/** Divides the window between the sheet and what stands beside it; the sheet shrinks where it doesn't fit. */
export function workspaceLayout(input: WorkspaceLayoutInput): WorkspaceLayout {
  const { windowWidth, narrow, reflow, widthFactor, textChars, marginChars, mergeReview = false } = input
  const { leftSidebar, rightSidebar, sidePanel, twoColumns = false, commentMarginWanted = false } = input
  const cell = widthFactor * input.fontSize
  const pageWidth = sheetChars * cell
  const textWidth = textChars * cell
  const leftMargin = marginChars * cell
  const rightMargin = pageWidth - textWidth - leftMargin
  const gutter = reflow ? 32 : 4 * cell
  const smallest = Math.min((pageWidth * 2) / 3, windowWidth / 2)
  const columnRatio = (width: number, margin: number, text: number) =>
    ((width - columnGap - 3) / 2 - columnGap - 2 * margin) / text

  const left = narrow || (leftSidebar.collapsed && !mergeReview) ? 0 : leftSidebar.width
  const right = narrow || rightSidebar.collapsed ? 0 : rightSidebar.width
  const sidebars = left + right
  const center = windowWidth - sidebars
  const fontSize = twoColumns ? center / (2 * (textChars + 8) * widthFactor) : input.fontSize

  const panelWidth = sidePanel?.open
    ? clamp(panelShare * center, sidePanel.wanted ?? usualPanelShare * center, Math.min(0.5 * center, textWidth + 64))
    : 0
  const panel: SidePanelBox = {
    width: panelWidth,
    fittedWidth: clamp(Math.min(panelShare * center, 512), (windowWidth - left - 44) / 2, 512),
    fits: sidebars + smallest + panelShare * center < windowWidth,
  }
  const marginFits = commentMarginWanted && sidebars + smallest + commentMargin + panelWidth < windowWidth
  const comments = (width: number, shown: boolean) => ({
    shown,
    displaced: commentMarginWanted && !shown,
    width,
  })
  const nothingBeside: SpaceBeside = { width: 0, pageOffset: (windowWidth - pageWidth) / 2 }

  if (windowWidth < sidebars + (smallest / pageWidth) * textWidth)
    return { outcome: 'too-narrow', leftSpace: nothingBeside, rightSpace: nothingBeside, sidePanel: panel }

  const margin = marginFits ? commentMargin : 0
  if (windowWidth - sidebars - margin - pageWidth - panelWidth > 0) {
    const free = input.noCentering ? 0 : windowWidth - pageWidth - panelWidth - sidebars
    const rightWidth = (free + margin) / 2
    return {
      outcome: 'full-size',
      page: {
        fontSize,
        lineFactor: narrow ? 1.2 : 1,
        pageWidth,
        textWidth,
        leftMargin,
        rightMargin,
        rightMarginPadding: rightWidth < 8 ? 32 : 24,
        columnRatio: columnRatio(pageWidth, gutter, textWidth),
      },
      leftSpace: { width: free - rightWidth, pageOffset: nothingBeside.pageOffset },
      rightSpace: {
        width: rightWidth,
        pageOffset: nothingBeside.pageOffset,
        commentMargin: comments(margin - 32, marginFits && !twoColumns),
      },
      sidePanel: panel,
    }
  }

  const panelStays = sidebars + smallest + panelShare * center + margin <= windowWidth
  const available = center - (panelStays ? panelWidth : 0)
  const marginHidden = narrow || mergeReview || available - commentMargin - smallest < 0
  const marginShown = marginFits && !marginHidden
  const beside = marginShown ? margin : 0
  const room = marginShown ? available - beside - 16 : available
  const fittedWidth = mergeReview ? Math.min(room, pageWidth) : room
  const scale = Math.min(
    1,
    narrow ? (fittedWidth - 2 * gutter) / (pageWidth - leftMargin - rightMargin) : fittedWidth / pageWidth,
  )
  const scaledMargin = (width: number) => {
    const scaled = scale * (narrow ? gutter : width)
    return reflow ? Math.max(gutter, scaled) : scaled
  }
  const fittedLeft = scaledMargin(leftMargin)
  const fittedRight = scaledMargin(rightMargin)
  const fittedText = fittedWidth - fittedLeft - fittedRight
  const leftWidth = (available - fittedWidth - beside) / 2
  const padding = reflow ? 24 : narrow ? 8 : scale * (mergeReview ? 4 : 8) * cell
  return {
    outcome: 'fitted',
    page: {
      fontSize: reflow ? fontSize : scale * fontSize,
      lineFactor: narrow ? 1.2 : 1 / scale,
      renderScale: scale,
      scaledDown: scale < 1,
      pageWidth: fittedWidth,
      textWidth: fittedText,
      leftMargin: fittedLeft,
      leftMarginChars: fittedLeft / (fontSize * scale * widthFactor),
      rightMargin: fittedRight,
      rightMarginPadding: padding,
      columnRatio: columnRatio(fittedWidth, fittedLeft, fittedText),
      narrowCenter: available < 650,
      commentMarginHidden: marginHidden,
      // A line keeps a little room behind its last character.
      ...(reflow && { reflowChars: Math.floor(fittedText / cell - 0.4) }),
    },
    leftSpace: { width: leftWidth, pageOffset: nothingBeside.pageOffset },
    rightSpace: {
      width: available - fittedWidth - leftWidth,
      pageOffset: nothingBeside.pageOffset,
      commentMargin: comments(marginShown ? beside - 32 + padding : 0, marginShown),
    },
    sidePanel: panel,
  }
}
