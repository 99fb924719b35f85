/*
 * Plays one film in which a question goes to the assistant and a paragraph is shortened by it.
 * Nothing in the replies is left to chance: `prepare` gives the model fixed answers, and the steps
 * look for words from them. A change to an answer can therefore stop the film.
 */
import { byTask } from '#server/testing/model-server'
import { paragraphs } from '../people'
import { withModel } from '../tools/own-model'
import { film } from './film'

/**
 * Shared by `server` and `prepare` below, so that the answers are set on the model belonging to
 * the server this film gets.
 */
const own = withModel({ VELMORA_EDITION: 'quorvel' })

film(
  'learn-about-ai',
  async (film) => {
    const { page } = film
    await film.tell(
      'Ask the assistant about what you have lost sight of. It reads your text for the answer.',
      'Demandez à l’assistant ce que vous avez perdu de vue. Il lit votre texte pour répondre.',
    )
    await film.press('ControlOrMeta+l')
    await film.type('Who knows about the street so far?')
    await film.press('ControlOrMeta+Enter')
    // These words come from the fixed answer below. Without the wait, the look could begin before
    // there is anything to read.
    await page.getByText('She found it alone').waitFor()
    await film.look(3500)
    await film.tell('It can say a paragraph in other words, too.', 'Il sait aussi dire un paragraphe autrement.')
    await film.click(paragraphs(page).filter({ hasText: 'It had one room' }))
    // `.here` is the sign of the line with the caret, so the click into the paragraph has to come
    // first.
    await film.click(page.locator('.element-icon.here'))
    await film.click(page.getByRole('menuitem', { name: 'Edit with AI' }))
    await film.click(page.getByRole('menuitem', { name: 'Shorten' }))
    await film.tell(
      'Its words wait beside yours. Take them, or leave them.',
      'Ses mots attendent à côté des vôtres. Prenez-les, ou laissez-les.',
    )
    await film.click(page.getByRole('button', { name: 'Switch into document' }), 1500)
    await film.tell(
      'What the story is about, and how it ends, it leaves to you.',
      'Ce que raconte l’histoire, et comment elle finit : cela reste à vous.',
    )
  },
  {
    only: 'quorvel',
    // A function, so `own.server` is read when it is called, not while the module loads.
    server: () => own.server,
    prepare: async () => {
      own.model.answer = byTask({
        'You sort': 'question',
        'You are a helpful': 'Only Ines. She found it alone, and has told nobody yet.',
        'You edit one paragraph':
          'One room, one window, a hundred years of penciled numbers. Sam poured the tea without looking.',
      })
    },
  },
)
