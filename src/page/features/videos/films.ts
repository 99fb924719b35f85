/*
 * Lists the short films with their number and length, and derives from a key the id under which
 * the server keeps the files. The id is one digit for the edition and the film's number padded to
 * eight digits: 'the-stash', number 4, becomes 100000004, or 200000004 in the edition that has its
 * own set. The dialog builds the addresses of both picture and captions from it, so changing a
 * number here means renaming those files too.
 */
import type { Edition } from '#domain/document'

/** Each is recorded by using the application: `npm run films`. It is as long as it says here. */
export const films = {
  'document-basics': { number: 1, seconds: 50 },
  'how-to-use-blocks': { number: 2, seconds: 45 },
  'customizing-writing-experience': { number: 3, seconds: 35 },
  'the-stash': { number: 4, seconds: 35 },
  'productivity-features': { number: 5, seconds: 60 },
  'blocks-and-columns': { number: 6, seconds: 60 },
  'writing-with-blocks': { number: 7, seconds: 45 },
  'moving-deleting-blocks': { number: 8, seconds: 35 },
  'block-inbox': { number: 9, seconds: 40 },
  'block-features': { number: 10, seconds: 40 },
  'connecting-blocks': { number: 11, seconds: 30 },
  'intro-to-notes': { number: 12, seconds: 45 },
  'notes-with-links': { number: 13, seconds: 45 },
  'block-notes': { number: 14, seconds: 35 },
  'intro-to-collaboration': { number: 15, seconds: 30 },
  'intro-to-comments': { number: 16, seconds: 60 },
  'tagging-sorting-comments': { number: 17, seconds: 25 },
  'working-with-comments': { number: 18, seconds: 30 },
  'adding-removing-collaborators': { number: 19, seconds: 45 },
  'seeing-collaborators': { number: 20, seconds: 45 },
  'private-drafts': { number: 21, seconds: 80 },
  'intro-to-branch-merge': { number: 22, seconds: 40 },
  'sharing-drafts': { number: 23, seconds: 120 },
  'saving-and-filing-drafts': { number: 24, seconds: 50 },
  'track-changes': { number: 25, seconds: 60 },
  'old-drafts-revert': { number: 26, seconds: 60 },
  'beats-video-1': { number: 27, seconds: 170 },
  'beats-video-2': { number: 28, seconds: 207 },
  'learn-about-ai': { number: 29, seconds: 45 },
} as const satisfies Record<string, { number: number; seconds: number }>

/**
 * The exact keys of the table, kept by "as const satisfies"; a plain Record annotation would widen
 * them to string. A misspelt film is thus a type error.
 */
export type FilmKey = keyof typeof films

/** It lies as `films/….webm` beside the page, with what is said in it in each language. */
export const filmId = (key: FilmKey, edition: Edition): string =>
  `${edition === 'quorvel' ? 2 : 1}${String(films[key].number).padStart(8, '0')}`
