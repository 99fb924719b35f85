/*
 * Holds the texts of emails in English and French and fills in their values. An English text is
 * its own key: code passes it to `say`, which uses it as it is or looks up its French. `wordsFor`
 * finds the reader by address and hands the account to `wordsOf`, which picks the language;
 * without an account there, the writer's language counts. Nothing is kept between calls, so a
 * changed language shows in the next email.
 */
import type { AccountRow } from '../store/rows'
import type { Store } from '../store/store'

/** All that emails say, and its French. */
const french = {
  'Confirm your email address': 'Confirmez votre adresse e-mail',
  "Welcome to %1! Please confirm your email address:\n\n%2\n\nOr enter these words: %3\n\nIf you didn't sign up, ignore this letter.":
    'Bienvenue dans %1 ! Veuillez confirmer votre adresse e-mail :\n\n%2\n\nOu saisissez ces mots : %3\n\nSi vous n’avez pas créé de compte, ignorez ce message.',
  'Confirm your new address': 'Confirmez votre nouvelle adresse',
  'Somebody wants to use this address for a %1 account. If that was you, enter the code where you asked for it.\n\nYour code is %2. It is valid for ten minutes.\n\nOtherwise you can ignore this letter; nothing has changed.':
    'Quelqu’un souhaite utiliser cette adresse pour un compte %1. Si c’est vous, saisissez le code là où vous l’avez demandé.\n\nVotre code est %2. Il est valable dix minutes.\n\nSinon, ignorez ce message ; rien n’a changé.',
  'Your new password': 'Votre nouveau mot de passe',
  'Somebody asked for a new password for your %1 account. If that was you, choose one here within an hour:\n\n%2\n\nOtherwise you can ignore this letter; nothing has changed.':
    'Quelqu’un a demandé un nouveau mot de passe pour votre compte %1. Si c’est vous, choisissez-en un ici dans l’heure :\n\n%2\n\nSinon, ignorez ce message ; rien n’a changé.',
  'Two-factor authentication is off': 'L’authentification à deux facteurs est désactivée',
  "Your %1 account no longer asks for a code when you sign in. If that wasn't you, choose a new password now:\n\n%2":
    'Votre compte %1 ne demande plus de code à la connexion. Si ce n’est pas vous, choisissez tout de suite un nouveau mot de passe :\n\n%2',

  '%1 invites you to "%2"': '%1 vous invite dans « %2 »',
  '%1 invites you to work on "%2" in %3.\n\n%4': '%1 vous invite à travailler sur « %2 » dans %3.\n\n%4',
  '%1 invites you to join "%2" in %3.\n\n%4\n\nIf you have no account yet, the one that you make by this link belongs to "%2", whose administrators manage it.':
    '%1 vous invite à rejoindre « %2 » dans %3.\n\n%4\n\nSi vous n’avez pas encore de compte, celui que vous créez par ce lien appartient à « %2 », dont les administrateurs le gèrent.',
  '%1 invites you to join "%2" in %3.\n\n%4\n\nIf you have no account yet, the one that you make by this link belongs to "%2", whose teachers manage it.':
    '%1 vous invite à rejoindre « %2 » dans %3.\n\n%4\n\nSi vous n’avez pas encore de compte, celui que vous créez par ce lien appartient à « %2 », dont les enseignants le gèrent.',
  'You administer "%1"': 'Vous administrez « %1 »',
  '%1 asks you to administer "%2" in %3. Sign in with this address, or sign up with it:\n\n%4':
    '%1 vous demande d’administrer « %2 » dans %3. Connectez-vous avec cette adresse, ou créez un compte avec elle :\n\n%4',
  '%1 shares the copy "%2" with you.\n\n%3\n\n%4': '%1 partage avec vous la copie « %2 ».\n\n%3\n\n%4',
  '%1 asks for your review of "%2"': '%1 vous demande votre avis sur « %2 »',
  '%1 asks you to read "%2" and to say what you think of it.\n\n%3%4':
    '%1 vous demande de lire « %2 » et de dire ce que vous en pensez.\n\n%3%4',

  'The table read of "%1"': 'La lecture de « %1 »',
  'The table read of "%1" is recorded:\n\n%2\n\nThe script:\n\n%3':
    'La lecture de « %1 » est enregistrée :\n\n%2\n\nLe scénario :\n\n%3',
  '%1 sends you "%2" with %3.': '%1 vous envoie « %2 » avec %3.',
  'It replaces the one that you were sent on %1.': 'Ce document remplace celui que vous avez reçu le %1.',
  'It replaces the one for %1 that you were sent on %2.': 'Ce document remplace celui du %1, que vous avez reçu le %2.',
  'No longer in force: "%1" for %2, which you were sent on %3.':
    'N’est plus valable : « %1 » du %2, que vous avez reçu le %3.',
  'Script: %1\nScript with Changes: %2': 'Scénario : %1\nScénario avec les modifications : %2',
  'These links are yours alone: whoever sent them sees when they were opened.':
    'Ces liens ne sont que pour vous : la personne qui les a envoyés voit quand ils ont été ouverts.',
  'This link is yours alone: whoever sent it sees when it was opened.':
    'Ce lien n’est que pour vous : la personne qui l’a envoyé voit quand il a été ouvert.',

  '1 word': '1 mot',
  '%1 words': '%1 mots',
  '%1 yesterday': '%1 hier',
  'Your writing yesterday': 'Votre écriture d’hier',
  'You wrote %1 yesterday.': 'Vous avez écrit %1 hier.',
  'You worked on your text yesterday.': 'Vous avez travaillé sur votre texte hier.',
  'That makes %1 days in a row.': 'Cela fait %1 jours de suite.',
  '%1: %2 of %3.': '%1 : %2 sur %3.',
  '%1\n\nHere it goes on:\n\n%2\n\nYou get these figures because you asked for them. The settings have a switch under Notifications.':
    '%1\n\nLa suite est ici :\n\n%2\n\nVous recevez ces chiffres parce que vous les avez demandés. Les réglages ont un interrupteur sous Notifications.',
  'There is still time for a line': 'Il reste du temps pour une ligne',
  'You wanted to write today, and the day isn’t over:':
    'Vous vouliez écrire aujourd’hui, et la journée n’est pas finie :',
  'A day to write': 'Un jour pour écrire',
  'You wanted to write today. Your scripts are here:': 'Vous vouliez écrire aujourd’hui. Vos scénarios sont ici :',
  '%1\n\n%2\n\nOn which days we remind you is up to you: the clock beside your page has them.':
    '%1\n\n%2\n\nC’est vous qui choisissez les jours où nous vous le rappelons : l’horloge à côté de votre page les connaît.',
} as const satisfies Record<string, string>

/**
 * The keys of the table as literal types, so a text without French doesn't compile. Changing an
 * English text means changing it in the table and wherever it is passed to `say`, letter by
 * letter, line breaks included.
 */
export type MailText = keyof typeof french

/**
 * What `wordsOf` hands out: the language that was chosen, for callers that have more to fit to it,
 * and `say`, which is bound to that language.
 */
export interface MailWords {
  language: 'en' | 'fr'
  /** The values stand in the text as they are. */
  say: (text: MailText, ...values: readonly string[]) => string
}

/**
 * Needs no more of an account than its `info`. Without a reader, as when neither the address nor a
 * writer leads to an account, the words are English.
 */
export function wordsOf(reader: Pick<AccountRow, 'info'> | undefined): MailWords {
  // Whatever isn't 'fr' comes out as English, also an account that has chosen no language. In
  // `wordsFor` such a reader gets English even from someone who writes in French, because the
  // account was found and the writer is no longer asked.
  const language = reader?.info.language === 'fr' ? 'fr' : 'en'
  return {
    language,
    // Places count from 1 and values from 0, so %1 takes `values[0]`; a place without a value
    // becomes empty. Say '%1 invites you to "%2"' gets Ida and Dawn: the French is 'Ida vous
    // invite dans « Dawn »'. A place is a single digit, so a text can have nine, and "%10" would
    // be read as %1 with a 0 after it. The numbers let a translation put its values in another
    // order. Because a function gives the replacement, "$&" in a title stays as written, and a
    // "%1" inside a value isn't filled in again. Shortening and taking links apart is up to the
    // caller, as `send` does with `inMail`.
    say: (text, ...values) =>
      (language === 'fr' ? french[text] : text).replace(/%(\d)/g, (_place, number) => values[Number(number) - 1] ?? ''),
  }
}

/** In the language of whoever has the address; without an account there, in that of who writes. */
export const wordsFor = (store: Store, address: string, writer?: AccountRow): MailWords =>
  wordsOf(store.first('accounts', 'email = ?', address.trim()) ?? writer)
