import { networkInterfaces } from 'node:os'

/** Where people find a server that nobody gave a name: at the address it listens at, or this machine's in its network. */
export function ownUrl(host: string, port: number): string {
  const isEverywhere = host === '0.0.0.0' || host === '::'
  const outside = Object.values(networkInterfaces())
    .flat()
    .find((found) => found?.family === 'IPv4' && !found.internal)
  const name = isEverywhere ? (outside?.address ?? '127.0.0.1') : host
  return `http://${name.includes(':') ? `[${name}]` : name}:${port}`
}
