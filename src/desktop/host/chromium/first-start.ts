import { createHash } from 'node:crypto'
import { mkdirSync, rmSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { join } from 'node:path'

/** Where the program that runs hears of others: within its own folder, which other people can't enter. */
const meetingPoint = (folder: string) =>
  process.platform === 'win32'
    ? `\\\\.\\pipe\\velmora-${createHash('sha256').update(folder).digest('hex').slice(0, 16)}`
    : join(folder, 'running')

/** Tells the one that runs what this start was called with; false when nobody is there. */
const tellRunning = (place: string, args: readonly string[]) =>
  new Promise<boolean>((resolve) => {
    const socket = connect(place, () => socket.end(JSON.stringify(args)))
    socket.on('close', (failed) => resolve(!failed))
    socket.on('error', () => undefined)
  })

/** Becomes the one program of this folder; nothing when there is one already, which now knows of this start. */
export async function becomeFirst(
  folder: string,
  args: readonly string[],
  heard: (args: readonly string[]) => void,
): Promise<Server | undefined> {
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const place = meetingPoint(folder)
  if (await tellRunning(place, args)) return undefined
  // What a program that was killed left behind.
  if (process.platform !== 'win32') rmSync(place, { force: true })
  const server = createServer({ allowHalfOpen: false }, (socket) => {
    let text = ''
    socket.on('data', (chunk) => {
      text += chunk
    })
    socket.on('error', () => undefined)
    socket.on('end', () => {
      const others: unknown = JSON.parse(text || '[]')
      if (Array.isArray(others)) heard(others.map(String))
    })
  })
  await new Promise<void>((resolve, reject) => server.once('error', reject).listen(place, resolve))
  return server
}
