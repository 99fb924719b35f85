import { createTransport } from 'nodemailer'
import { logger } from '../log'
import { StartError } from '../refusal'
import { Turns } from '../turns'
import type { Mailer } from './mail'

const log = logger('mail')

export interface MailSettings {
  /** "smtps://name:password@mail.example.org" */
  server: string
  /** Who the emails are from. */
  from: string
}

export function mailFromEnvironment({ VELMORA_MAIL: server, VELMORA_MAIL_FROM: from }: NodeJS.ProcessEnv) {
  if (!server) return undefined
  if (!/^smtps?:\/\//.test(server)) throw new StartError('VELMORA_MAIL must begin with "smtp://" or "smtps://".')
  if (!from) throw new StartError('VELMORA_MAIL needs VELMORA_MAIL_FROM beside it: the address that letters are from.')
  return { server, from }
}

/** A school's worth of emails at once is more than a mail server takes from one sender. */
const mostAtOnce = 5

/** Sends emails by a mail server. One that can't leave stays in the outbox, so that it isn't lost. */
export function mailServer({ server, from }: MailSettings, outbox: Mailer): Mailer {
  const transport = createTransport(server)
  const turns = new Turns(mostAtOnce)
  return {
    send(mail) {
      turns
        .take(() => transport.sendMail({ from, ...mail }))
        .catch((error: unknown) => {
          log.error(`an email could not leave: ${error instanceof Error ? error.message : error}`)
          outbox.send(mail)
        })
    },
  }
}
