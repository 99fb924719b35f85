import './loading-rows.css'

/** Widths of titles that might stand here, in characters of the typewriter face. */
const titles = [11, 19, 20, 12, 25, 14, 9]

/** Holds the place of a list that is still on its way; a quick answer is there before anybody sees it. */
export const LoadingRows = () => (
  <div aria-hidden="true" className="desk-loading">
    {titles.map((length) => (
      <div key={length} className="tw:flex tw:h-10.25 tw:items-center tw:gap-4">
        <i className="tw:size-4 tw:rounded-sm tw:bg-ui-off" />
        <i className="tw:h-2 tw:bg-ui-off" style={{ width: `${length * 0.6}em` }} />
      </div>
    ))}
  </div>
)
