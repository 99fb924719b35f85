import { readFileSync } from 'node:fs'
import { list, record, text } from '#protocol/shape'
import { StartError } from '../refusal'

/** Another website that may ask people who they are here. */
export interface OutsideSite {
  id: string
  name: string
  /** Proves that it is the site itself that asks for what was allowed. */
  secret: string
  /** Where people may be sent back to, to the letter. */
  redirects: readonly string[]
}

const sites = list(record({ id: text, name: text, secret: text, redirects: list(text) }))

const isAddress = (text: string) => URL.canParse(text) && /^https?:$/.test(new URL(text).protocol)

const isUsable = ({ id, name, secret, redirects }: OutsideSite) =>
  id !== '' && name !== '' && secret.length >= 16 && redirects.length > 0 && redirects.every(isAddress)

/** The sites that whoever runs this server has registered, in a file of their choice. */
export function sitesFromEnvironment({ VELMORA_SITES }: NodeJS.ProcessEnv): readonly OutsideSite[] {
  if (!VELMORA_SITES) return []
  try {
    const found: unknown = JSON.parse(readFileSync(VELMORA_SITES, 'utf8'))
    if (sites.fault(found) === undefined && (found as OutsideSite[]).every(isUsable)) return found as OutsideSite[]
  } catch {
    // Told below, with what the file should hold.
  }
  throw new StartError(
    `VELMORA_SITES must name a file with a list of sites, each with "id", "name", "secret" (16 characters or more) and "redirects", not "${VELMORA_SITES}".`,
  )
}
