import { execFile, spawnSync } from 'node:child_process'
import { promisify } from 'node:util'
import { writtenLanguages } from '#domain/document'
import type { BuiltInVoice } from './built-in-voices'

// Other languages than English are spoken by espeak-ng, where whoever runs the server has installed it.

const program = 'espeak-ng'
const longest = 30_000

interface Manner {
  /** Of the voices that each of its languages has. */
  variant: string
  /** Between 0 and 99. */
  pitch: number
  wordsPerMinute: number
}

const rows: readonly [name: string, gender: string, age: string, ...manner: [string, number, number]][] = [
  ['Emil', 'male', 'middle-aged', 'm3', 42, 155],
  ['Odile', 'female', 'middle-aged', 'f2', 52, 160],
  ['Anton', 'male', 'young', 'm1', 58, 172],
  ['Nina', 'female', 'young', 'f4', 66, 172],
  ['Viktor', 'male', 'old', 'm7', 24, 140],
  ['Marta', 'female', 'old', 'f5', 34, 140],
  ['Timo', 'male', 'child', 'm4', 88, 165],
  ['Lia', 'female', 'child', 'f3', 96, 165],
]

const idOf = (language: string, name: string) => `local-${language}-${name.toLowerCase()}`

const manners: ReadonlyMap<string, Manner & { language: string }> = new Map(
  writtenLanguages.flatMap((language) =>
    rows.map(([name, , , variant, pitch, wordsPerMinute]) => [
      idOf(language, name),
      { language, variant, pitch, wordsPerMinute },
    ]),
  ),
)

const voicesIn = (language: string): BuiltInVoice[] =>
  rows.map(([name, gender, age]) => ({ voiceId: idOf(language, name), name, labels: { gender, age, language } }))

/** The voices for all languages but English that are installed here. */
export async function installedVoices(): Promise<BuiltInVoice[]> {
  const table = await promisify(execFile)(program, ['--voices'], { timeout: longest }).then(
    ({ stdout }) => stdout,
    () => '',
  )
  const installed = new Set(table.split('\n').map((line) => line.trim().split(/\s+/)[1]?.split('-')[0]))
  return writtenLanguages.filter((language) => language !== 'en' && installed.has(language)).flatMap(voicesIn)
}

export const isInstalledVoice = (voiceId: string): boolean => manners.has(voiceId)

/** A WAV file of what it says. The words go in beside the arguments, so that none of them is taken for an option. */
export function spokenByProgram(text: string, voiceId: string): Uint8Array {
  const { language, variant, pitch, wordsPerMinute } = manners.get(voiceId)!
  const voice = ['-v', `${language}+${variant}`, '-p', String(pitch), '-s', String(wordsPerMinute)]
  const { stdout, status, error } = spawnSync(program, [...voice, '-b', '1', '--stdin', '--stdout'], {
    input: text,
    maxBuffer: 100_000_000,
    timeout: longest,
  })
  if (error || status !== 0) throw error ?? new Error(`${program} ended with status ${status}`)
  return stdout
}
