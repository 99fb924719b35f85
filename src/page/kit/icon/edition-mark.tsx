/*
 * Draws the mark of the running edition as an inline svg, with the context's appId choosing both
 * the path and the name read aloud.
 */
import { type Edition, editionNames } from '#domain/document'
import { useViewContext } from '#page/core'

/**
 * The Record type makes the compiler ask for a mark when Edition gains a member. Coordinates
 * belong to the 24 by 24 viewBox below.
 */
const marks: Record<Edition, string> = {
  velmorapro: 'M1 3L9.5 3L17.5 21L9 21zM14.88 7.125a4.125 4.125 0 1 0 8.25 0a4.125 4.125 0 1 0 -8.25 0z',
  quorvel: 'M13.94 20.56A10 10 0 1 1 20.57 13.89L19.73 12H10.13zM12.4 13.5L18.8 13.5L22.8 22.5L16.4 22.5z',
}

interface EditionMarkProps {
  /** Pixels. */
  size?: number
  className?: string
}

/** The mark of the edition that runs, in the colour of its text. */
export const EditionMark = ({ size = 24, className }: EditionMarkProps) => {
  const { appId } = useViewContext()
  return (
    <svg
      viewBox="0 0 24 24"
      width={size}
      height={size}
      fill="currentColor"
      role="img"
      aria-label={editionNames[appId]}
      className={className}
    >
      <path d={marks[appId]} />
    </svg>
  )
}
