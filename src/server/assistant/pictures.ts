/*
 * Has pictures drawn from the text of paragraphs and films made from pictures, and builds the
 * operations that put them into the document. A drawn picture comes back as a loose paragraph,
 * which `putBehind` gives its place. A film is marked as under way in the document itself. If it
 * fails, `filmOf` takes the mark away, but after a success the mark stays until the operations of
 * `showFilm` are applied.
 */
import { type AiRun, filmRun } from '#domain/assistant'
import { childOrder, type Document, newParagraph, type Paragraph, paragraphPlainText } from '#domain/document'
import { newId } from '#domain/ids'
import type { ParagraphOp } from '#domain/operations'
import { namesOfElement } from '#domain/outline'
import { keyText } from '#domain/paths'
import type { Id, Topic } from '#protocol'
import { drawPicture, makeFilm } from '../adapters/picture-models'
import type { Context } from '../context'
import { keptPicture } from '../pictures/picture-sources'
import { invalid } from '../refusal'
import type { ScriptRow } from '../store/rows'
import { changeLater } from './changes'
import { keyIn } from './models'

const longestDescription = 200
const longestPrompt = 4000

/** Whom and what the text names, as the story tells of them. */
function namedIn({ outline, paragraphs }: Document, text: string): string[] {
  // Only the text is lowered here, so the names have to come in small letters to be found in it.
  const lower = text.toLowerCase()
  return [...(outline?.characters ?? []), ...(outline?.locations ?? [])].flatMap((id) => {
    const element = paragraphs[id]
    const about = element && paragraphPlainText(element).trim()
    const isNamed = element && [...namesOfElement(element)].some((name) => lower.includes(name))
    return isNamed && about ? `${element.title?.text ?? ''}: ${about}` : []
  })
}

/** Draws what a paragraph tells of; the picture is to stand behind it. */
export async function pictureOf(
  context: Context,
  { id: scriptId, ownerId }: ScriptRow,
  document: Document,
  paragraph: Paragraph,
): Promise<Paragraph> {
  const { services, accountId } = context
  const text = paragraphPlainText(paragraph).trim()
  if (!text) throw invalid('There is no text here yet.')
  // The paragraph's own text stands first, so a prompt that is too long loses what is told of
  // characters and locations before it loses any of that.
  const prompt = [text, ...namedIn(document, text)].join('\n\n').slice(0, longestPrompt)
  // The paragraph's id is the key: while its picture is being drawn, the same account is refused a
  // second one for it.
  const bytes = await services.models.make(accountId, 'pictures', paragraph.id, (take) =>
    take((service, signal) => drawPicture(service, { prompt, signal })),
  )
  const file = new File([new Uint8Array(bytes)], 'picture')
  const picture = await keptPicture(context, 'scripts', scriptId, ownerId, file)
  return newParagraph('image', { ...picture, content: { text: text.slice(0, longestDescription) } })
}

export function putBehind({ paragraphs }: Document, paragraphId: Id, picture: Paragraph): ParagraphOp[] {
  // A paragraph doesn't know what it stands in, so the one whose `order` lists it is searched for.
  // If there is none, no operation comes back and the picture gets no place.
  const note = Object.values(paragraphs).find(({ order }) => order?.includes(paragraphId))
  return note
    ? [['insert-paragraphs-after', { orderPath: childOrder(note.id), after: paragraphId, paragraphs: [picture] }]]
    : []
}

/**
 * Setting and clearing go through the same field, which depends on the picture alone. An
 * `undefined` run clears it.
 */
const underWay = (pictureId: Id, run: AiRun | undefined): ParagraphOp => [
  'set-fields',
  { old: {}, new: { [keyText(['aiRuns', filmRun(pictureId)])]: run } },
]

/** Has a picture move. As long as that takes, everybody who has the document open sees that it does. */
export async function filmOf(
  context: Context,
  topic: Topic,
  { id: scriptId, ownerId }: ScriptRow,
  picture: Paragraph,
): Promise<string> {
  const { services, accountId } = context
  const { models, pictures, uploadRoom } = services
  const found = pictures.find('scripts', scriptId, picture.imageKey ?? '')
  const bytes = pictures.read(scriptId, picture.imageKey ?? '')
  if (!found || !bytes) throw invalid('A video is made of a picture in a note.')
  const key = keyIn(topic[1]!, picture.id)
  // `make` checks this again, but only after everybody has been shown the mark. Refusing here
  // leaves nothing to clear, and it doesn't count as a question yet.
  models.demand(accountId, 'videos')
  const now = Date.now()
  const run = { id: newId(), accountId, since: now, latest: now, done: 0, total: 1 }
  // This stands before the `try`: if the mark can't be set, no film is begun.
  await changeLater(context, topic, () => [underWay(picture.id, run)])
  try {
    const file = new File([new Uint8Array(bytes)], picture.imageKey!, { type: found.type })
    const prompt = paragraphPlainText(picture).slice(0, longestPrompt)
    const film = await models.make(accountId, 'videos', key, (take) =>
      take((service, signal) => makeFilm(service, { prompt, signal, picture: file })),
    )
    // The room is taken from the owner of the script, whoever asked, and before the film is
    // stored, so a refusal keeps it out.
    await uploadRoom.take(ownerId, film.length)
    return await pictures.addFilm(scriptId, film)
  } catch (error) {
    // Without this, everybody would go on seeing a film under way. If clearing fails too, the
    // first error is still the one that gets out.
    await changeLater(context, topic, () => [underWay(picture.id, undefined)]).catch(() => undefined)
    throw error
  }
}

/**
 * The picture may have been deleted while its film was made. Then only the mark is cleared.
 */
export const showFilm = ({ paragraphs }: Document, pictureId: Id, filmKey: string): ParagraphOp[] => [
  ...(paragraphs[pictureId]
    ? [
        [
          'set-fields',
          { id: pictureId, old: { filmKey: paragraphs[pictureId].filmKey }, new: { filmKey } },
        ] satisfies ParagraphOp,
      ]
    : []),
  underWay(pictureId, undefined),
]
