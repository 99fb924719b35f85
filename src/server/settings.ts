import { isIP } from 'node:net'
import { homedir } from 'node:os'
import { join } from 'node:path'
import type { Edition } from '#domain/document'
import { achievements } from '#domain/writing-month'
import { addressesFromEnvironment } from './adapters/addresses'
import { type CaptchaSettings, captchaFromEnvironment } from './adapters/captcha'
import { forecastsFromEnvironment } from './adapters/forecasts'
import { type MailSettings, mailFromEnvironment } from './adapters/mail-server'
import { type ModelService, modelFromEnvironment } from './adapters/models'
import { type SpeechSettings, speechFromEnvironment } from './adapters/speech-settings'
import { type OutsideSite, sitesFromEnvironment } from './providers/outside-sites'
import { type ProviderSettings, providersFromEnvironment } from './providers/settings'
import { StartError } from './refusal'

export interface Settings {
  dataFolder: string
  port: number
  /** The network address to listen at; from elsewhere than this machine nobody gets in unless it says so. */
  host: string
  /** How people reach the server, where that differs from the address it listens at. */
  publicUrl?: string
  /** Addresses of what stands in front of the server and says for whom it asks; this machine may always. */
  proxies?: readonly string[]
  edition: Edition
  /** What carries emails; without it they stay in the outbox. */
  mail?: MailSettings
  /** Where streets are looked up; without it, towns are known. */
  addresses?: string | undefined
  /** Where forecasts of the weather are; without it only the sun is known. */
  forecasts?: string | undefined
  /** Who checks that people are people before they sign up; 'test' stands in for them in development. */
  captcha?: CaptchaSettings | 'test'
  /** With whose accounts people can sign in here. */
  providers?: ProviderSettings
  /** Whose voices are heard in table reads, beside those that need no network. */
  speech?: SpeechSettings
  /** The AI model that the assistant asks; without it there is none. */
  model?: ModelService | undefined
  /** Websites that may ask people here who they are. */
  sites?: readonly OutsideSite[]
  /** What the month is called in which people write a whole text. */
  writingMonth?: string
  /** A page that takes codes in that month, and one for each achievement. */
  sweepstakes?: { url: string; codes: readonly string[] }
  /** People that one account can invite by email in a day. */
  invitationsPerDay?: number
  /** Bytes for the pictures of one account, and for all reports together. */
  uploadRoom?: number
  reportRoom?: number
  /** Whether pages may tell what went wrong in them; what they tell stays in the data folder. */
  takesReports: boolean
  /** The product analytics that collects errors in place of this server: where events are taken, and the project's key. */
  analytics?: { url: string; key: string }
}

const editions: Partial<Record<string, Edition>> = { '': 'velmorapro', velmora: 'velmorapro', quorvel: 'quorvel' }

const switches: Partial<Record<string, boolean>> = { '': true, on: true, off: false }

const dataFolders: Partial<Record<NodeJS.Platform, string>> = {
  darwin: join(homedir(), 'Library', 'Application Support', 'Velmora Server'),
  win32: join(process.env.LOCALAPPDATA ?? homedir(), 'Velmora Server'),
}

export function settingsFromEnvironment(environment: NodeJS.ProcessEnv = process.env): Settings {
  const {
    VELMORA_DATA,
    VELMORA_EDITION = '',
    VELMORA_PORT,
    VELMORA_HOST,
    VELMORA_URL,
    VELMORA_PROXY = '',
    VELMORA_WRITING_MONTH,
    VELMORA_SWEEPSTAKES = '',
    VELMORA_INVITATIONS = '50',
    VELMORA_REPORTS = '',
    VELMORA_UPLOAD_ROOM = '2000',
    VELMORA_REPORT_ROOM = '200',
    VELMORA_ANALYTICS_URL,
    VELMORA_ANALYTICS_KEY,
    XDG_DATA_HOME,
  } = environment
  const port = Number(VELMORA_PORT || 8585)
  if (!Number.isInteger(port) || port < 0 || port > 65535) {
    throw new StartError(`VELMORA_PORT must be a number up to 65535, not "${VELMORA_PORT}".`)
  }
  if (VELMORA_URL && !/^https?:\/\//.test(VELMORA_URL)) {
    throw new StartError('VELMORA_URL must begin with "http://" or "https://".')
  }
  const proxies = VELMORA_PROXY.split(/[\s,]+/).filter(Boolean)
  const wrong = proxies.find((address) => !isIP(address))
  if (wrong) throw new StartError(`VELMORA_PROXY must be network addresses, not "${wrong}".`)
  const edition = editions[VELMORA_EDITION]
  if (!edition) throw new StartError(`VELMORA_EDITION must be "velmora" or "quorvel", not "${VELMORA_EDITION}".`)
  if (!/^\d{1,6}$/.test(VELMORA_INVITATIONS))
    throw new StartError(`VELMORA_INVITATIONS must be a whole number, not "${VELMORA_INVITATIONS}".`)
  for (const [name, room] of Object.entries({ VELMORA_UPLOAD_ROOM, VELMORA_REPORT_ROOM }))
    if (!/^\d{1,9}$/.test(room)) throw new StartError(`${name} must be a number of megabytes, not "${room}".`)
  const [entryPage, ...codes] = VELMORA_SWEEPSTAKES.split(/\s+/).filter(Boolean)
  if (entryPage && !(/^https?:\/\//.test(entryPage) && codes.length === achievements.length))
    throw new StartError(
      `VELMORA_SWEEPSTAKES must be an address and ${achievements.length} codes, not "${VELMORA_SWEEPSTAKES}".`,
    )
  const takesReports = switches[VELMORA_REPORTS]
  if (takesReports === undefined)
    throw new StartError(`VELMORA_REPORTS must be "on" or "off", not "${VELMORA_REPORTS}".`)
  if (!VELMORA_ANALYTICS_URL !== !VELMORA_ANALYTICS_KEY)
    throw new StartError('VELMORA_ANALYTICS_URL and VELMORA_ANALYTICS_KEY belong together.')
  return {
    dataFolder:
      VELMORA_DATA ||
      (dataFolders[process.platform] ?? join(XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'velmora')),
    port,
    host: VELMORA_HOST || '127.0.0.1',
    publicUrl: VELMORA_URL?.replace(/(?<!\/)\/+$/, ''),
    proxies,
    edition,
    ...(VELMORA_WRITING_MONTH && { writingMonth: VELMORA_WRITING_MONTH }),
    ...(entryPage && { sweepstakes: { url: entryPage, codes } }),
    invitationsPerDay: Number(VELMORA_INVITATIONS),
    takesReports,
    uploadRoom: Number(VELMORA_UPLOAD_ROOM) * 1_000_000,
    reportRoom: Number(VELMORA_REPORT_ROOM) * 1_000_000,
    ...(VELMORA_ANALYTICS_URL &&
      VELMORA_ANALYTICS_KEY && { analytics: { url: VELMORA_ANALYTICS_URL, key: VELMORA_ANALYTICS_KEY } }),
    mail: mailFromEnvironment(environment),
    addresses: addressesFromEnvironment(environment),
    forecasts: forecastsFromEnvironment(environment),
    captcha: captchaFromEnvironment(environment),
    providers: providersFromEnvironment(environment),
    sites: sitesFromEnvironment(environment),
    speech: speechFromEnvironment(environment),
    model: modelFromEnvironment(environment),
  }
}
