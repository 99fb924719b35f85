import { pageLength } from './page-length'

/** Whole pages, and the eighths in a column of their own. */
export const PageLength = ({ lines }: { lines: number }) => {
  const { pages, eighth } = pageLength(lines)
  return (
    <>
      {pages}
      <span className="tw:ml-0.5 tw:inline-block tw:w-3.25">{eighth}</span>
    </>
  )
}
