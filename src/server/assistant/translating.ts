import { type Document, type Paragraph, wholePlainText } from '#domain/document'
import type { Id } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { autoTranslationField, mayTranslate, type TranslationLanguage, translationField } from '#domain/translation'
import { asData, askedBy, prompt, shown, system } from './prompts'
import type { Piece } from './runs'
import { addsMarkup, isRefusal } from './soundness'

/** Paragraphs that a model gets at once: enough to know who speaks to whom, and soon done. */
const atOnce = 12

/** Each answered text by the number of its paragraph, counted from 1. */
function numbered(answer: string): Map<number, string> {
  const [, ...parts] = answer.split(/^[ \t]*\[(\d+)\]/m)
  return new Map(parts.flatMap((number, at) => (at % 2 === 0 ? [[Number(number), parts[at + 1]!.trim()]] : [])))
}

const write = (before: Paragraph, languageId: Id, text: string): ParagraphOp => {
  const [field, auto] = [translationField(languageId), autoTranslationField(languageId)]
  const from = wholePlainText(before)
  return [
    'set-fields',
    {
      id: before.id,
      old: { [field]: before.translations?.[languageId], [auto]: before.autoTranslations?.[languageId] },
      new: { [field]: { text }, [auto]: { from, to: text } },
    },
  ]
}

function translate(ids: readonly Id[], { id: languageId, name }: TranslationLanguage, place: string): Piece {
  const open = ({ paragraphs }: Document) =>
    ids.flatMap((id) => {
      const paragraph = paragraphs[id]
      return paragraph && mayTranslate(paragraph, languageId) ? paragraph : []
    })
  return {
    name: place,
    async work(ask, document) {
      const wanted = open(document)
      if (wanted.length === 0) return () => []
      const text = wanted.map((paragraph, index) => `[${index + 1}] ${wholePlainText(paragraph)}`).join('\n')
      const wish = prompt('translate')
      const question = askedBy(`${asData('language', name)}\n\n${asData('document', text)}`)
      const answers = numbered(await ask({ system: system(wish.system), messages: [...shown(wish), question] }))
      const translated = wanted.flatMap((paragraph, index) => {
        const answer = answers.get(index + 1)
        const text = wholePlainText(paragraph)
        return answer && !isRefusal(answer, text) && !addsMarkup(answer, text) ? { paragraph, answer } : []
      })
      if (translated.length === 0) return undefined
      return (now) => {
        const texts = new Map(open(now).map((paragraph) => [paragraph.id, wholePlainText(paragraph)]))
        // What says something else by now is translated another time.
        return translated.flatMap(({ paragraph, answer }) =>
          texts.get(paragraph.id) === wholePlainText(paragraph) ? [write(paragraph, languageId, answer)] : [],
        )
      }
    },
  }
}

/** The parts of a scene that a model may translate; people's own words are none of them. */
export function translationPieces(
  { paragraphs }: Document,
  ids: readonly Id[],
  language: TranslationLanguage,
  place: string,
): Piece[] {
  const open = ids.filter((id) => paragraphs[id] && mayTranslate(paragraphs[id], language.id))
  const pieces: Piece[] = []
  for (let start = 0; start < open.length; start += atOnce)
    pieces.push(translate(open.slice(start, start + atOnce), language, place))
  return pieces
}
