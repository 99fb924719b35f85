import { newId } from '#domain/ids'
import { logger } from './log'

const log = logger('window-locks')

type Release = () => void

/*
 * A name that one window of this browser holds at a time, such as that of a document. Browsers offer locks to secure pages
 * only; over plain http a note in the storage stands for one. Whoever wants a name writes that down, too, and its holder
 * answers by a new note. Without an answer the note was left by a browser that was ended.
 */

const held = 'held '
const wanted = 'wanted '
const longestAnswer = 500

/** Names that windows hold now. */
export async function heldNames(): Promise<ReadonlySet<string>> {
  if (navigator.locks) return new Set((await navigator.locks.query()).held?.flatMap(({ name }) => name ?? []))
  return new Set(Object.keys(localStorage).flatMap((key) => (key.startsWith(held) ? key.slice(held.length) : [])))
}

/** Waits until the name is free. A window that doesn't let go in time is frozen or broken, and loses it. */
export const takeName = (name: string, patience: number): Promise<Release> =>
  navigator.locks ? takeLock(name, patience) : takeNote(name, patience)

/** Nothing where another window has it. */
export const takeFreeName = async (name: string): Promise<Release | undefined> =>
  navigator.locks ? takeFreeLock(name) : localStorage.getItem(held + name) === null ? note(name) : undefined

function takeLock(name: string, patience: number): Promise<Release> {
  const { locks } = navigator
  return new Promise((resolve) => {
    const hold = () => new Promise<void>((release) => resolve(() => release()))
    const waiting = new AbortController()
    const timer = setTimeout(() => waiting.abort(), patience)
    locks
      .request(name, { signal: waiting.signal }, () => {
        clearTimeout(timer)
        return hold()
      })
      .catch(() => {
        if (waiting.signal.aborted) return locks.request(name, { steal: true }, hold)
        return undefined
      })
      .catch(() => log.info(`another window took over '${name}'`))
  })
}

const takeFreeLock = (name: string): Promise<Release | undefined> =>
  new Promise((resolve) => {
    navigator.locks
      .request(name, { ifAvailable: true }, (lock) => {
        if (lock) return new Promise<void>((release) => resolve(() => release()))
        resolve(undefined)
        return undefined
      })
      .catch(() => log.info(`another window took over '${name}'`))
  })

async function takeNote(name: string, patience: number): Promise<Release> {
  if (localStorage.getItem(held + name) !== null) await noteGone(name, patience)
  return note(name)
}

function note(name: string): Release {
  const own = newId()
  const renew = () => write(held + name, `${own} ${newId()}`)
  const answer = ({ key, newValue }: StorageEvent) => {
    if (key === wanted + name && newValue !== null) renew()
  }
  const release = () => {
    window.removeEventListener('storage', answer)
    window.removeEventListener('pagehide', release)
    if (localStorage.getItem(held + name)?.startsWith(own)) localStorage.removeItem(held + name)
  }
  renew()
  window.addEventListener('storage', answer)
  window.addEventListener('pagehide', release)
  return release
}

function noteGone(name: string, patience: number): Promise<void> {
  return new Promise((resolve) => {
    const end = () => {
      clearTimeout(timer)
      window.removeEventListener('storage', look)
      localStorage.removeItem(wanted + name)
      resolve()
    }
    let timer = setTimeout(end, longestAnswer)
    const look = ({ key, newValue }: StorageEvent) => {
      if (key !== held + name) return
      clearTimeout(timer)
      if (newValue === null) end()
      else timer = setTimeout(end, patience)
    }
    window.addEventListener('storage', look)
    write(wanted + name, newId())
  })
}

/** On a full disk windows do without. */
function write(key: string, value: string): void {
  try {
    localStorage.setItem(key, value)
  } catch {
    log.info(`no room for '${key}'`)
  }
}
