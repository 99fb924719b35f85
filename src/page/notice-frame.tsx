import type { ReactNode } from 'react'

/** One thing to say in the middle of an otherwise empty window. */
export const NoticeFrame = ({ children }: { children: ReactNode }) => (
  <main
    className="tw:fixed tw:inset-0 tw:z-(--z-sheet) tw:grid tw:place-items-center tw:overflow-y-auto tw:bg-container tw:p-6"
    role="alert"
  >
    <div className="tw:flex tw:w-full tw:max-w-128 tw:flex-col tw:gap-4">{children}</div>
  </main>
)
