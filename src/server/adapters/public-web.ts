/*
 * Fetches pages from addresses that people name, without letting them lead into this machine or
 * its networks. `fetchPublic` follows redirects itself and sends each hop through `request`, which
 * checks addresses written as numbers, while `publicLookup` checks those that a name resolves to.
 * Both rely on `isPublicAddress`, and the body is read only from a final answer with status 200.
 */
import { lookup } from 'node:dns'
import { get as getPlain, type IncomingMessage } from 'node:http'
import { get as getSecure } from 'node:https'
import { BlockList, isIP, type LookupFunction } from 'node:net'
import { invalid, Refusal } from '../refusal'

const inside = new BlockList()
for (const [network, bits] of [
  ['0.0.0.0', 8],
  ['10.0.0.0', 8],
  ['100.64.0.0', 10],
  ['127.0.0.0', 8],
  ['169.254.0.0', 16],
  ['172.16.0.0', 12],
  ['192.0.0.0', 24],
  ['192.168.0.0', 16],
  ['198.18.0.0', 15],
  ['224.0.0.0', 3],
] as const) {
  inside.addSubnet(network, bits, 'ipv4')
}
// Of IPv6 only the addresses that are given out to the public.
const publicIpv6 = new BlockList()
publicIpv6.addSubnet('2000::', 3, 'ipv6')
/**
 * These ranges lie within the public one but carry an IPv4 address inside: `2002:7f00:1::` holds
 * 127.0.0.1.
 */
const tunnels = new BlockList()
tunnels.addSubnet('2002::', 16, 'ipv6')
tunnels.addSubnet('2001::', 32, 'ipv6')

/** Whether an address belongs to the open internet, and not to this machine or the networks around it. */
export const isPublicAddress = (address: string): boolean =>
  isIP(address) === 4
    ? !inside.check(address, 'ipv4')
    : isIP(address) === 6 && publicIpv6.check(address, 'ipv6') && !tunnels.check(address, 'ipv6')

const refused = () => invalid('This address cannot be reached from here.')

/** Looks a name up for the connection itself, so that the checked address is the one that is used. */
const publicLookup: LookupFunction = (hostname, options, callback) => {
  // All addresses are asked for, whatever the connection wanted, so that a public one is found
  // even behind a private one. The callback then answers in the form that `options.all` calls for.
  lookup(hostname, { ...options, all: true }, (error, addresses = []) => {
    const open = addresses.filter(({ address }) => isPublicAddress(address))
    const [first] = open
    if (error || !first) callback(error ?? refused(), '')
    else if (options.all) callback(null, open)
    else callback(null, first.address, first.family)
  })
}

function request(url: URL, timeout: number): Promise<IncomingMessage> {
  // A URL keeps IPv6 addresses in brackets, which `isIP` doesn't recognise.
  const host = url.hostname.replace(/^\[|\]$/g, '')
  // No lookup happens for an address written as numbers, so it is checked here. Other spellings
  // need no care: the URL has already turned `0x7f.1` into 127.0.0.1.
  if (!/^https?:$/.test(url.protocol) || (isIP(host) && !isPublicAddress(host))) throw refused()
  const get = url.protocol === 'https:' ? getSecure : getPlain
  return new Promise((resolve, reject) => {
    // The time runs for each request anew, and goes on while the body is read.
    const signal = AbortSignal.timeout(timeout)
    get(url, { lookup: publicLookup, signal, headers: { 'user-agent': 'Velmora' } }, resolve).once('error', reject)
  })
}

async function readAll(response: IncomingMessage, limit: number): Promise<Buffer> {
  const chunks: Buffer[] = []
  let size = 0
  try {
    for await (const chunk of response) {
      // Counted before the piece is kept, so no more than `limit` bytes are gathered. Throwing
      // inside the loop also destroys the response.
      size += chunk.length
      if (size > limit) throw new Refusal('too-large', 'What stands at this address is too large.')
      chunks.push(chunk)
    }
  } catch (error) {
    throw error instanceof Refusal ? error : invalid('What stands at this address could not be read to its end.')
  }
  return Buffer.concat(chunks)
}

export interface Fetched {
  bytes: Buffer
  type: string
  /** Where the last redirect led. */
  url: URL
}

/** Fetches what everybody could fetch: only the open internet, with limits for time, size and redirects. */
export async function fetchPublic(
  address: string,
  { limit, timeout }: { limit: number; timeout: number },
): Promise<Fetched> {
  if (!URL.canParse(address)) throw invalid('This is not an address.')
  let url = new URL(address)
  // Three redirects are followed, which makes four requests at most; a fourth redirect ends the
  // loop and is refused.
  for (let redirects = 0; redirects <= 3; redirects++) {
    const response = await request(url, timeout).catch((error: unknown) => {
      throw error instanceof Refusal ? error : refused()
    })
    const { statusCode = 0, headers } = response
    if (statusCode >= 300 && statusCode < 400 && headers.location) {
      // The body of a redirect is never read, so its connection has to be let go of here.
      response.destroy()
      if (!URL.canParse(headers.location, url)) throw refused()
      // The location may be relative, so it is resolved against the current address. The next
      // round checks the result like the first address.
      url = new URL(headers.location, url)
      continue
    }
    if (statusCode !== 200) {
      response.destroy()
      throw invalid('There is nothing to read at this address.')
    }
    return { bytes: await readAll(response, limit), type: headers['content-type'] ?? '', url }
  }
  throw refused()
}
