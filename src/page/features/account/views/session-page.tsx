import type { ReactNode } from 'react'
import { view } from '#page/core'
import { cn, EditionMark, takesOver } from '#page/kit'

interface SessionPageProps {
  title?: ReactNode
  /** On the upper edge of a page that has room for answers. */
  edge?: ReactNode
  children: ReactNode
}

/** The first page of a script on the empty desk: all screens around a session stand on it. */
export const SessionPage = view<SessionPageProps>('account/session-page', ({ title, edge, children }, { env }) => (
  <div className="tw:relative tw:h-dvh tw:overflow-y-auto tw:bg-container tw:pt-24 tw:max-md:bg-page tw:max-md:pt-0">
    <div
      aria-hidden="true"
      className="tw:pointer-events-none tw:fixed tw:-top-21 tw:left-[calc(50%-700px)] tw:text-light-ui-off/60 tw:max-md:hidden"
    >
      <EditionMark size={1440} />
    </div>
    <main className="tw:relative tw:mx-auto tw:min-h-full tw:w-187.5 tw:rounded-t-sheet tw:bg-page tw:pt-22 tw:pb-12 tw:pl-33 tw:shadow-page tw:max-md:w-auto tw:max-md:p-6 tw:max-md:shadow-none">
      {edge}
      <header className="tw:flex tw:items-center tw:gap-3 tw:text-xl tw:font-semibold tw:tracking-tight">
        <span className="tw:text-primary-text">
          <EditionMark size={32} />
        </span>
        <span className={edge ? 'tw:sr-only' : undefined}>{env.appName}</span>
      </header>
      <div
        className={cn(
          'tw:mt-14 tw:flex tw:w-80 tw:max-w-full tw:flex-col tw:gap-5 tw:max-md:mt-10',
          edge !== undefined && 'tw:w-130',
        )}
      >
        {title && (
          <h1
            // The next question is another one also for whoever hears it.
            key={String(title)}
            ref={takesOver}
            tabIndex={-1}
            className={cn(
              'tw:text-lg tw:font-semibold tw:outline-none',
              edge !== undefined && 'tw:text-xl tw:tracking-tight',
            )}
          >
            {title}
          </h1>
        )}
        {children}
      </div>
    </main>
  </div>
))
