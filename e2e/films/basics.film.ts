import { type Film, film } from './film'

async function writeScene(film: Film): Promise<void> {
  const { page } = film
  await film.say('A scene begins with where and when it plays.', 'Une scène commence par son lieu et son heure.')
  await film.type('ext. harbour wall - dawn')
  await film.say('Enter goes on with what one sees.', 'Entrée continue avec ce que l’on voit.')
  await film.press('Enter')
  await film.type('Mud where there should be water. Forty boats lie on their sides like sleeping cattle.')
  await film.say('Enter and Tab: somebody speaks.', 'Entrée, puis Tab : quelqu’un parle.')
  await film.press('Enter')
  await film.press('Tab')
  await film.type('ines')
  await film.press('Enter')
  await film.type('High water, six-oh-four.')
  await film.say(
    'The sign beside each line shows what it is. Press it, and the line can become something else.',
    'Le signe à côté de chaque ligne dit ce qu’elle est. Cliquez dessus, et elle peut devenir autre chose.',
  )
  await film.click(page.locator('.element-icon.here'), 2500)
  await page.keyboard.press('Escape')
  await film.look(600)
  await film.say(
    'Pages, capitals and margins come by themselves. You only write.',
    'Pages, capitales et marges viennent d’elles-mêmes. Vous n’avez qu’à écrire.',
  )
  await film.press('Enter')
  await film.type('Her watch says 6:31.')
}

async function writeChapter(film: Film): Promise<void> {
  const { page } = film
  await film.say('A document begins with its first word.', 'Un document commence par son premier mot.')
  await film.type('Six-oh-four')
  await film.say(
    'The sign beside each line shows what it is. Press it, and the line can become a heading.',
    'Le signe à côté de chaque ligne dit ce qu’elle est. Cliquez dessus, et elle peut devenir un titre.',
  )
  await film.click(page.locator('.element-icon.here'), 2500)
}

film('document-basics', (film) => (film.isProse ? writeChapter(film) : writeScene(film)), { isEmpty: true })
