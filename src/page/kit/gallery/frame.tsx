/*
 * Frames the gallery: a section puts its samples in a wrapping row under a heading, and each
 * sample carries its name both as caption and as `data-sample`.
 */
import type { ReactNode } from 'react'

/** One widget in one state, with its name under it. */
export const Sample = ({ name, wide, children }: { name: string; wide?: boolean; children: ReactNode }) => (
  <figure data-sample={name} className={wide ? 'tw:w-full' : 'tw:min-w-0'}>
    <div className="tw:flex tw:min-h-8 tw:flex-wrap tw:items-center tw:gap-2">{children}</div>
    <figcaption className="tw:mt-1 tw:text-xs tw:text-faint-foreground">{name}</figcaption>
  </figure>
)

/**
 * The id comes from the title: `Callouts and small things` becomes `callouts-and-small-things`.
 */
export const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section id={title.toLowerCase().replaceAll(' ', '-')} className="tw:flex tw:flex-col tw:gap-4">
    <h2 className="tw:text-lg tw:font-semibold">{title}</h2>
    <div className="tw:flex tw:flex-wrap tw:gap-x-8 tw:gap-y-6">{children}</div>
  </section>
)
