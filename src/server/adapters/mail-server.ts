import { createTransport } from 'nodemailer'
import { logger } from '../log'
import { StartError } from '../refusal'
import { type MailCarrier, Undeliverable } from './mail'

const log = logger('mail')

export interface MailSettings {
  /** "smtps://name:password@mail.example.org" */
  server: string
  /** Who the emails are from. */
  from: string
}

/** "velmora@example.org", or with a name, "Harbour School <velmora@example.org>". */
function senderOf(from: string): { name: string; address: string } | undefined {
  const [, name = '', address = from] = /^(.*)<([^<>]*)>\s*$/.exec(from) ?? []
  return /^[^\s@<>,;"]+@[^\s@<>,;"]+$/.test(address.trim())
    ? { name: name.replaceAll('"', '').trim(), address: address.trim() }
    : undefined
}

export function mailFromEnvironment({ VELMORA_MAIL: server, VELMORA_MAIL_FROM: from }: NodeJS.ProcessEnv) {
  if (!server) return undefined
  if (!/^smtps?:\/\//.test(server)) throw new StartError('VELMORA_MAIL must begin with "smtp://" or "smtps://".')
  if (!URL.canParse(server))
    throw new StartError(
      'VELMORA_MAIL must be an address such as "smtps://name:password@mail.example.org"; write what is special in a password as in addresses, "%40" for "@".',
    )
  if (!from) throw new StartError('VELMORA_MAIL needs VELMORA_MAIL_FROM beside it: the address that letters are from.')
  if (!senderOf(from))
    throw new StartError(
      `VELMORA_MAIL_FROM must be an address such as "velmora@example.org" or "School office <velmora@example.org>", not "${from}".`,
    )
  return { server, from }
}

interface Fault {
  code?: string
  responseCode?: number
  command?: string
}

/** Refused for good, and for what it is: what the server has against its sender can be mended. */
const isForGood = ({ responseCode = 0, command = '' }: Fault) =>
  responseCode >= 500 && ['RCPT TO', 'DATA'].includes(command)

/** What is wrong with it shows as the server starts, and not when the first email waits. */
export async function tryMailServer({ server, from }: MailSettings): Promise<void> {
  const transport = createTransport(server)
  try {
    await transport.verify()
    log.info(`the mail server lets this one in; emails are from ${from}`)
  } catch (error) {
    const words = (error as Error).message.split(' ')
    const said = words.map((word) => (word.includes('@') ? '…' : word)).join(' ')
    log.error(`emails from ${from} have to wait: VELMORA_MAIL names a mail server that doesn't take them. ${said}`)
  } finally {
    transport.close()
  }
}

/** Sends emails by a mail server. */
export function mailServer({ server, from }: MailSettings): MailCarrier {
  const transport = createTransport(server)
  const sender = senderOf(from)!
  const [, host] = sender.address.split('@')
  return {
    atOnce: 5,
    async carry({ id, createdAt, to, subject, text }) {
      try {
        // Where the line breaks before the answer comes, it is sent once more: mail programs know it by its id then.
        const messageId = `<${id}@${host}>`
        await transport.sendMail({ from: sender, to, subject, text, messageId, date: new Date(createdAt) })
      } catch (error) {
        // What the server says names the address.
        const { code, responseCode, command } = error as Fault
        const reason = [code, command, responseCode].filter(Boolean).join(' ')
        throw isForGood(error as Fault) ? new Undeliverable(reason) : new Error(reason)
      }
    },
  }
}
