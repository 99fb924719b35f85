import { once } from 'node:events'
import { createServer } from 'node:http'
import { setTimeout as after } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import type { Edition } from '#domain/document'
import { Sessions } from './accounts/sessions'
import { Tries } from './accounts/tries'
import { addresses } from './adapters/addresses'
import { captcha } from './adapters/captcha'
import { forecasts } from './adapters/forecasts'
import { outbox } from './adapters/mail'
import { mailServer, tryMailServer } from './adapters/mail-server'
import { Models } from './assistant/models'
import { CallTable } from './call'
import { calls, queries } from './calls'
import type { Services } from './context'
import { Exports } from './exports/exports'
import { FreeSpace } from './free-space'
import { keepTidy } from './housekeeping'
import { allRoutes } from './http/all-routes'
import { listener } from './http/listener'
import { builtPage, type PageHandler } from './http/pages'
import { logger } from './log'
import { Mailer } from './mail/mailer'
import { ownUrl } from './own-url'
import { Pictures } from './pictures/pictures'
import { Providers } from './providers/providers'
import { StartError } from './refusal'
import { Farewells } from './scripts/farewells'
import { UploadRoom } from './scripts/upload-room'
import { sendReminders } from './scripts/writing-days'
import { Seal } from './seal'
import { type Settings, settingsFromEnvironment } from './settings'
import { Connections } from './socket/connections'
import { acceptSockets } from './socket/server'
import { noteAddress, openStore } from './store/opening'
import { DraftLogs } from './sync/draft-logs'
import { Topics } from './sync/topics'
import { Clips } from './voices/clips'
import { Recordings } from './voices/recordings'
import { Voices } from './voices/voices'
import { Workers } from './workers/workers'

export { settingsFromEnvironment } from './settings'
export { serveJobs } from './workers/serve'

const log = logger('server')

export interface ServerOptions extends Partial<Settings> {
  dataFolder: string
  /** Bytes for the work of each account that became no part of a script. */
  recoveryRoom?: number
  /** Bytes of the disk that only what people type may take. */
  diskReserve?: number
  /** Guests whom one link lets in from one network in a day. */
  guests?: number
  /** Answers everything that is not the server's own; the built page unless said otherwise. */
  page?: PageHandler
}

export interface RunningServer {
  url: string
  /** Tells every open page that the server goes away for a moment, and leaves it these seconds. */
  warn: (seconds: number) => Promise<void>
  /** Settled when the disk has refused to keep what people wrote: what is there only a new start can tell. */
  broken: Promise<unknown>
  /** Lets nobody in any more, finishes what is under way, and ends. */
  close: () => Promise<void>
}

/**
 * How long a connection may rest between two requests. Proxies keep theirs for up to two minutes, and a change that is sent
 * just as this end hangs up is lost: whoever sent it sees an error.
 */
const longestRest = 125_000

/** Whoever stops a service kills it after some ten seconds: both together must be shorter. */
const warningSeconds = 5
const longestEnd = 3_000

function startServices(
  dataFolder: string,
  edition: Edition,
  {
    addresses: addressSearch,
    forecasts: forecastSource,
    captcha: asked,
    mail,
    providers = {},
    sites = [],
    writingMonth = 'Writing Month',
    sweepstakes,
    invitationsPerDay = 50,
    strangersPerDay = 300,
    signups = 100,
    uploadRoom = 2_000_000_000,
    recoveryRoom = 100_000_000,
    diskReserve = 500_000_000,
    guests = 100,
    speech = {},
    model,
    pictureModel,
    videoModel,
  }: Pick<
    Settings,
    | 'addresses'
    | 'forecasts'
    | 'captcha'
    | 'mail'
    | 'providers'
    | 'sites'
    | 'writingMonth'
    | 'sweepstakes'
    | 'invitationsPerDay'
    | 'strangersPerDay'
    | 'signups'
    | 'uploadRoom'
    | 'speech'
    | 'model'
    | 'pictureModel'
    | 'videoModel'
  > &
    Pick<ServerOptions, 'recoveryRoom' | 'diskReserve' | 'guests'>,
): Services {
  const store = openStore(dataFolder)
  const seal = new Seal(dataFolder)
  const connections = new Connections()
  const pictures = new Pictures(dataFolder)
  const clips = new Clips(dataFolder)
  const freeSpace = new FreeSpace(dataFolder, diskReserve)
  const recordings = new Recordings(store, dataFolder)
  const shared = {
    edition,
    store,
    drafts: new DraftLogs(store),
    topics: new Topics(connections),
    workers: new Workers(),
  }
  return {
    linkUrl: '',
    ...shared,
    farewells: new Farewells(shared),
    connections,
    sessions: new Sessions(store),
    mailer: new Mailer(store, seal, mail ? mailServer(mail) : outbox(dataFolder)),
    addresses: addresses(addressSearch, shared.workers),
    forecasts: forecasts(forecastSource),
    captcha: captcha(asked),
    providers: new Providers(providers),
    sites,
    seal,
    exports: new Exports(dataFolder),
    pictures,
    clips,
    recordings,
    voices: new Voices(clips, shared.workers, speech),
    models: new Models(
      { model, pictures: pictureModel, videos: videoModel },
      (accountId) => store.find('accounts', accountId)?.settings.aiTools !== false,
    ),
    uploadRoom: new UploadRoom(store, pictures, recordings, uploadRoom, freeSpace),
    recoveryRoom,
    freeSpace,
    writingMonth,
    sweepstakes,
    invitationsPerDay,
    strangersPerDay,
    tries: new Tries(10, 5 * 60_000),
    letters: new Tries(3, 5 * 60_000, 'We have sent you several emails. Please wait five minutes before the next one.'),
    guests: new Tries(
      guests,
      24 * 3_600_000,
      'Too many guests have come from here today. Please sign up, or ask for another link.',
    ),
    signups: new Tries(
      signups,
      3_600_000,
      signups === 0
        ? 'Only people whom a team has invited can sign up here. Please follow the link of your invitation.'
        : 'Too many people have signed up from here. Please try again in an hour.',
    ),
  }
}

const builtFolder = fileURLToPath(new URL('../page', import.meta.url))

/** Starts the whole service in this process. `port` 0 takes any that is free. */
export async function startServer({
  dataFolder,
  port = 0,
  host = '127.0.0.1',
  publicUrl,
  proxies,
  edition = 'velmorapro',
  takesReports = true,
  reportRoom,
  support,
  analytics,
  page,
  ...outside
}: ServerOptions): Promise<RunningServer> {
  const services = startServices(dataFolder, edition, outside)
  const callTable = new CallTable(calls, queries)
  const routes = allRoutes(callTable, { ...outside, dataFolder, edition, takesReports, reportRoom, support, analytics })
  const { widget } = services.captcha
  const entrance = { publicUrl, proxies }
  const pages =
    page ??
    builtPage(builtFolder, edition, { captcha: 'url' in widget ? widget.url : undefined, analytics: analytics?.url })
  const server = createServer(listener(services, routes, pages, entrance))
  server.keepAliveTimeout = longestRest
  const sockets = acceptSockets(server, services, callTable, entrance)
  try {
    await new Promise<void>((resolve, reject) => server.once('error', reject).listen(port, host, resolve))
  } catch (error) {
    await services.store.close()
    const { code } = error as NodeJS.ErrnoException
    if (code === 'EADDRINUSE') throw new StartError(`Port ${port} is taken. Name another one in VELMORA_PORT.`)
    if (code === 'EADDRNOTAVAIL' || code === 'ENOTFOUND')
      throw new StartError(
        `VELMORA_HOST must be an address of this machine, or 0.0.0.0 for all of them, not "${host}".`,
      )
    if (code === 'EACCES') throw new StartError(`Port ${port} is not allowed here. Name another one in VELMORA_PORT.`)
    throw error
  }
  const address = server.address()
  const url = publicUrl ?? ownUrl(host, typeof address === 'object' && address ? address.port : port)
  services.linkUrl = url
  log.info(`listening at ${url}`)
  noteAddress(dataFolder, url)
  services.mailer.begin()
  if (outside.mail) void tryMailServer(outside.mail)
  const endHousekeeping = keepTidy(services)
  const endReminders = sendReminders(services)
  return {
    url,
    broken: services.store.broken,
    async warn(seconds) {
      const windows = [...services.connections]
      if (windows.length === 0) return
      services.connections.push(windows, 'disconnect-warning', { seconds })
      await after(seconds * 1000)
    },
    async close() {
      endHousekeeping()
      endReminders()
      services.models.stopAll()
      // Whoever is answered from now on asks nothing more here.
      server.keepAliveTimeout = 1
      const late = after(longestEnd, undefined, { ref: false })
      void late.then(() => server.closeAllConnections())
      const closed = new Promise((resolve) => server.close(resolve))
      // What windows do on leaving needs the store.
      await sockets.end(late)
      await closed
      services.farewells.keepAll()
      await Promise.race([services.mailer.end(), late])
      await services.workers.close()
      await services.store.close()
    },
  }
}

/** A disk that refuses for longer isn't asked all the time. */
const pauseAfterFault = 1000

/**
 * Starts the service as the environment says, and ends it cleanly when the process is asked to end. Whoever sits at its
 * console doesn't wait for the pages to be warned.
 */
export async function startFromEnvironment(options: Partial<ServerOptions> = {}): Promise<RunningServer> {
  const settings = { ...settingsFromEnvironment(), ...options }
  let running = await startServer(settings)
  const startAnew = async (fault: unknown): Promise<void> => {
    log.error('the disk did not keep what was written, so the server starts anew', fault)
    await running.close()
    await after(pauseAfterFault)
    running = await startServer(settings)
    return running.broken.then(startAnew)
  }
  running.broken.then(startAnew).catch((error) => {
    log.error('the server ends', error)
    process.exit(1)
  })
  const stopped = once(process, 'SIGINT')
  const warned = once(process, 'SIGTERM').then(() => running.warn(warningSeconds))
  void Promise.race([stopped, warned])
    .then(() => running.close())
    .then(() => process.exit(0))
  return running
}
