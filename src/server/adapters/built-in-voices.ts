import type { Voice } from '#protocol'

/** Whichever provider they stand in for. */
export type BuiltInVoice = Omit<Voice, 'provider'>

/** How a voice is made of one of the five that the synthesiser has. */
export interface Timbre {
  base: 'awb' | 'kal16' | 'rms' | 'slt'
  /** Hertz, in the middle. */
  pitch: number
  /** Above 1 it takes longer. */
  pace: number
  /** Above 1 it sounds as from a smaller body. */
  lift: number
}

type Row = [name: string, gender: string, age: string, accent: string, tone: string, ...timbre: TimbreRow]
type TimbreRow = [base: Timbre['base'], pitch: number, pace: number, lift: number]

const rows: readonly Row[] = [
  ['Aldous', 'male', 'middle-aged', 'american', 'even', 'rms', 98, 1.05, 1],
  ['Isolde', 'female', 'middle-aged', 'american', 'clear', 'slt', 176, 1, 1],
  ['Rowan', 'male', 'middle-aged', 'scottish', 'warm', 'awb', 124, 1, 1],
  ['Tamsin', 'female', 'young', 'american', 'quick', 'slt', 216, 0.92, 1.1],
  ['Piet', 'male', 'young', 'american', 'light', 'rms', 132, 0.95, 1.12],
  ['Edda', 'female', 'old', 'american', 'unhurried', 'slt', 146, 1.14, 0.9],
  ['Corvin', 'male', 'old', 'scottish', 'grave', 'awb', 94, 1.14, 0.88],
  ['Winifred', 'female', 'middle-aged', 'american', 'bright', 'slt', 198, 1.08, 1.05],
  ['Bram', 'male', 'middle-aged', 'american', 'dry', 'kal16', 104, 1, 1],
  ['Maren', 'female', 'middle-aged', 'american', 'calm', 'slt', 160, 1.04, 0.95],
  ['Hale', 'male', 'young', 'scottish', 'eager', 'awb', 150, 0.92, 1.1],
  ['Osric', 'male', 'old', 'american', 'deep', 'rms', 78, 1.12, 0.88],
  ['Oona', 'female', 'child', 'american', 'high', 'slt', 262, 0.98, 1.22],
  ['Pip', 'male', 'child', 'scottish', 'high', 'awb', 235, 0.98, 1.25],
]

const idOf = (name: string) => `local-${name.toLowerCase()}`

/** They have ids of their own, so that nobody takes them for those of a provider. */
export const builtInVoices: readonly BuiltInVoice[] = rows.map(([name, gender, age, accent, tone]) => ({
  voiceId: idOf(name),
  name,
  labels: { gender, age, accent, tone, language: 'en' },
}))

export const timbres: ReadonlyMap<string, Timbre> = new Map(
  rows.map(([name, , , , , base, pitch, pace, lift]) => [idOf(name), { base, pitch, pace, lift }]),
)
