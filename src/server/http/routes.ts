import type { Context } from '../context'
import type { Body } from './exchange'
import type { Reply } from './replies'

export interface RouteRequest extends Body {
  context: Context
  /** What stood in the route's places, in order. */
  parts: readonly string[]
  query: URLSearchParams
}

/** An address of the server's own; `:` stands for one part of it. */
export interface Route {
  method: 'GET' | 'POST'
  path: string
  /** Sent by a plain HTML form, which has no CSRF token: something in the address must be the right to do it. */
  isForm?: true
  /** Changes nothing that belongs to anybody, so pages may send it before they have a CSRF token. */
  needsNoToken?: true
  /** The form may stand on another site: all it does is to lead to an address of this one. */
  fromElsewhere?: true
  /** Bytes that may be sent here, in whatever form, where they differ from what the sender may send elsewhere. */
  bodyLimit?: number
  handle(request: RouteRequest): Reply | Promise<Reply>
}

/** What an address says; one with a broken "%" sign stays as it is. */
export function readable(address: string): string {
  try {
    return decodeURIComponent(address)
  } catch {
    return address
  }
}

/** The parts that stand at the places, or nothing when the address is another one. */
export function matchRoute({ path }: Route, address: readonly string[]): string[] | undefined {
  const pattern = path.split('/')
  if (pattern.length !== address.length) return undefined
  if (!pattern.every((part, index) => part === ':' || part === address[index])) return undefined
  return address.filter((_, index) => pattern[index] === ':').map(readable)
}
