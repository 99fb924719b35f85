import { isIP } from 'node:net'
import { homedir } from 'node:os'
import { join } from 'node:path'
import type { Edition } from '#domain/document'
import { type Achievement, achievements } from '#domain/writing-month'
import { addressesFromEnvironment } from './adapters/addresses'
import { type CaptchaSettings, captchaFromEnvironment } from './adapters/captcha'
import { forecastsFromEnvironment } from './adapters/forecasts'
import { type MailSettings, mailFromEnvironment } from './adapters/mail-server'
import { type ModelService, modelFromEnvironment } from './adapters/models'
import { type SpeechSettings, speechFromEnvironment } from './adapters/speech-settings'
import { isLevel, logger } from './log'
import { type OutsideSite, sitesFromEnvironment } from './providers/outside-sites'
import { type ProviderSettings, providersFromEnvironment } from './providers/settings'
import { StartError } from './refusal'

const log = logger('settings')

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
  addresses?: string
  /** Where forecasts of the weather are; without it only the sun is known. */
  forecasts?: string
  /** Who checks that people are people before they sign up; 'test' stands in for them in development. */
  captcha?: CaptchaSettings | 'test'
  /** With whose accounts people can sign in here. */
  providers?: ProviderSettings
  /** Whose voices are heard in table reads, beside those that need no network. */
  speech?: SpeechSettings
  /** The AI model that the assistant asks; without it there is none. */
  model?: ModelService
  /** The same for those that make pictures, and films of pictures. */
  pictureModel?: ModelService
  videoModel?: ModelService
  /** Websites that may ask people here who they are. */
  sites?: readonly OutsideSite[]
  /** What the month is called in which people write a whole text. */
  writingMonth?: string
  /** A page that takes codes in that month, and those of the achievements. */
  sweepstakes?: { url: string; codes: { [A in Achievement]?: string } }
  /** People that one account can invite by email in a day. */
  invitationsPerDay?: number
  strangersPerDay?: number
  /** People who can sign up from one network in an hour, beside those who were invited to a team. */
  signups?: number
  /** Bytes for the pictures of one account, and for all reports together. */
  uploadRoom?: number
  reportRoom?: number
  /** Who gets the messages that people write to the support; they lie among the reports, too. */
  support?: string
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

/** What says nothing without another setting. */
const belongsTo: Readonly<Record<string, string>> = {
  VELMORA_MAIL_FROM: 'VELMORA_MAIL',
  VELMORA_GOOGLE_SECRET: 'VELMORA_GOOGLE_ID',
  VELMORA_APPLE_TEAM: 'VELMORA_APPLE_ID',
  VELMORA_APPLE_KEY_ID: 'VELMORA_APPLE_ID',
  VELMORA_APPLE_KEY: 'VELMORA_APPLE_ID',
  VELMORA_CAPTCHA_SECRET: 'VELMORA_CAPTCHA_KEY',
  VELMORA_CAPTCHA_SCRIPT: 'VELMORA_CAPTCHA_KEY',
  VELMORA_CAPTCHA_CHECK: 'VELMORA_CAPTCHA_KEY',
  VELMORA_MODEL_KEY: 'VELMORA_MODEL',
  VELMORA_PICTURES_KEY: 'VELMORA_PICTURES',
  VELMORA_VIDEOS_KEY: 'VELMORA_VIDEOS',
  VELMORA_ELEVENLABS_URL: 'VELMORA_ELEVENLABS_KEY',
  VELMORA_MURF_URL: 'VELMORA_MURF_KEY',
}

/** What the desktop program, the tests and the tools read. */
const ofOthers = /^VELMORA_(?:DEV|SERVER|DESKTOP_DATA|CHROMIUM|UPDATES|TYPISTS|HEADLESS.*|TEST_.*)$/

/** The address under which people see the server, as browsers write it. */
function publicUrlOf(given: string): string {
  const url = /^https?:\/\//i.test(given) && URL.canParse(given) ? new URL(given) : undefined
  if (!url)
    throw new StartError(`VELMORA_URL must be an address that begins with "http://" or "https://", not "${given}".`)
  if (url.href !== `${url.origin}/`)
    throw new StartError(`VELMORA_URL must end with the name, "${url.origin}": Velmora needs one of its own.`)
  return url.origin
}

/** Whose codes stood in this order before they had names. */
const unnamed: readonly Achievement[] = ['first-day', 'week', 'half', 'whole']

function sweepstakesOf(given: string): Settings['sweepstakes'] {
  const [url, ...codes] = given.split(/\s+/).filter(Boolean)
  if (!url) return undefined
  const named = achievements.flatMap((name) =>
    codes.filter((code) => code.startsWith(`${name}=`)).map((code) => [name, code.slice(name.length + 1)] as const),
  )
  const isOld = named.length === 0 && codes.length === unnamed.length
  if (!/^https?:\/\//.test(url) || !(isOld || (named.length > 0 && named.length === codes.length)))
    throw new StartError(
      `VELMORA_SWEEPSTAKES must be an address and codes such as "week=ABC", for ${achievements.join(', ')}, not "${given}".`,
    )
  return { url, codes: Object.fromEntries(isOld ? unnamed.map((name, place) => [name, codes[place]]) : named) }
}

export function settingsFromEnvironment(given: NodeJS.ProcessEnv = process.env): Settings {
  const read = new Set<string>()
  const environment = new Proxy(given, { get: (all, name: string) => all[read.add(name) && name] })
  const settings = readSettings(environment)
  for (const name of Object.keys(given).filter((name) => name.startsWith('VELMORA_') && given[name])) {
    const first = belongsTo[name]
    if (first && !given[first]) throw new StartError(`${name} needs ${first} beside it.`)
    if (!read.has(name) && !ofOthers.test(name)) log.warn(`there is no setting ${name}`)
  }
  return settings
}

function readSettings(environment: NodeJS.ProcessEnv): Settings {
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
    VELMORA_PAPERS = '300',
    VELMORA_SIGNUPS = '100',
    VELMORA_REPORTS = '',
    VELMORA_UPLOAD_ROOM = '2000',
    VELMORA_REPORT_ROOM = '200',
    VELMORA_SUPPORT,
    VELMORA_ANALYTICS_URL,
    VELMORA_ANALYTICS_KEY,
    VELMORA_LOG,
    XDG_DATA_HOME,
  } = environment
  const port = Number(VELMORA_PORT || 8585)
  if (!Number.isInteger(port) || port < 0 || port > 65535) {
    throw new StartError(`VELMORA_PORT must be a number up to 65535, not "${VELMORA_PORT}".`)
  }
  if (VELMORA_LOG && !isLevel(VELMORA_LOG))
    throw new StartError(`VELMORA_LOG must be "debug", "info", "warn" or "error", not "${VELMORA_LOG}".`)
  const proxies = VELMORA_PROXY.split(/[\s,]+/).filter(Boolean)
  const wrong = proxies.find((address) => !isIP(address))
  if (wrong) throw new StartError(`VELMORA_PROXY must be network addresses, not "${wrong}".`)
  const edition = editions[VELMORA_EDITION]
  if (!edition) throw new StartError(`VELMORA_EDITION must be "velmora" or "quorvel", not "${VELMORA_EDITION}".`)
  for (const [name, count] of Object.entries({ VELMORA_INVITATIONS, VELMORA_PAPERS, VELMORA_SIGNUPS }))
    if (!/^\d{1,6}$/.test(count)) throw new StartError(`${name} must be a whole number, not "${count}".`)
  for (const [name, room] of Object.entries({ VELMORA_UPLOAD_ROOM, VELMORA_REPORT_ROOM }))
    if (!/^\d{1,9}$/.test(room)) throw new StartError(`${name} must be a number of megabytes, not "${room}".`)
  const sweepstakes = sweepstakesOf(VELMORA_SWEEPSTAKES)
  if (VELMORA_SUPPORT && !/^[^\s@]+@[^\s@]+$/.test(VELMORA_SUPPORT))
    throw new StartError(`VELMORA_SUPPORT must be an email address, not "${VELMORA_SUPPORT}".`)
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
    ...(VELMORA_URL && { publicUrl: publicUrlOf(VELMORA_URL) }),
    proxies,
    edition,
    ...(VELMORA_WRITING_MONTH && { writingMonth: VELMORA_WRITING_MONTH }),
    ...(sweepstakes && { sweepstakes }),
    invitationsPerDay: Number(VELMORA_INVITATIONS),
    strangersPerDay: Number(VELMORA_PAPERS),
    signups: Number(VELMORA_SIGNUPS),
    support: VELMORA_SUPPORT || undefined,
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
    pictureModel: modelFromEnvironment(environment, 'VELMORA_PICTURES'),
    videoModel: modelFromEnvironment(environment, 'VELMORA_VIDEOS'),
  }
}
