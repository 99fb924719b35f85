import { type AppDb, type AppEvent, defineEvents, event, type NoParams, set } from '#page/core'

type Target = keyof NonNullable<AppDb['pendingNavigation']>

declare module '#page/core' {
  interface Registries {
    /** Places in a document that an address can name; each feature leads to its own. */
    navigationTargets: { [T in Target]?: (value: string) => AppEvent }
  }
  interface Events {
    'apply-url-params': NoParams
  }
}

/** The parameters as they stand in an address. */
const parameter = (target: string) => target.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`)

export const targets = { paragraphId: (paragraphId: string) => event('focus-paragraph', { paragraphId, scroll: true }) }

export const events = defineEvents({
  /** Goes where the page's address pointed to, once: a reload stays where the writer is. */
  'apply-url-params': ({ db, registry }) => {
    const known = Object.entries(registry('navigationTargets')) as [Target, (value: string) => AppEvent][]
    const found = known.flatMap(([target, lead]) => {
      const value = db.pendingNavigation?.[target]
      return value === undefined ? [] : [{ target, next: lead(value) }]
    })
    return found.length === 0
      ? undefined
      : {
          dbUpdates: found.map(({ target }) => set(['pendingNavigation', target], undefined)),
          urlQuery: found.map(({ target }) => ({ key: parameter(target) })),
          dispatch: found.map(({ next }) => next),
        }
  },
})
