/**
 * Records the application's own films into "public/films", by using the application. Needs a server with an empty data
 * folder; names of films after its address record only these.
 *
 *   node src/page/features/videos/record.mjs http://127.0.0.1:8585
 */
import { writeFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { chromium } from '@playwright/test'
import { findHeadlessBrowser } from '../../../../scripts/browser.mjs'
import { webm } from './webm.mjs'

/**
 * Used for the browser window and the encoder alike, so that the screenshots fit without scaling.
 * Its ratio of 8 to 5 is also that of the film dialog.
 */
const size = { width: 1280, height: 800 }
/** Between two pictures while something moves. */
const step = 80
/**
 * The first argument is the server, the rest are film ids such as 100000001. Without any, all
 * scenes are recorded.
 */
const [address, ...wanted] = process.argv.slice(2)

/** What is pressed can be seen, and where the pointer is. */
const showHands = () => {
  // Neither element takes pointer events, or clicks would land on them and not on the application
  // beneath.
  const make = (style) => {
    const element = document.body.appendChild(document.createElement('div'))
    Object.assign(element.style, { position: 'fixed', zIndex: 9999, pointerEvents: 'none' }, style)
    return element
  }
  const keys = make({
    left: '50%',
    bottom: '96px',
    translate: '-50% 0',
    padding: '8px 16px',
    borderRadius: '8px',
    background: '#212529',
    color: '#fff',
    font: '600 20px system-ui',
    opacity: 0,
  })
  const pointer = make({ left: '-40px', top: '0' })
  pointer.innerHTML =
    '<svg width="24" height="24" viewBox="0 0 24 24"><path d="M5 2l14 12h-7l4 8-3 1-4-8-4 5z" fill="#212529" stroke="#fff"/></svg>'
  // Placed on window because the recorder calls it from Node through page.evaluate. An empty name
  // hides the label.
  window.showKey = (name) => {
    keys.textContent = name
    keys.style.opacity = name ? 1 : 0
  }
  // The offsets put the arrow's tip, at 5 and 2 in the drawing, on the point itself.
  window.showPointer = (x, y) => Object.assign(pointer.style, { left: `${x - 5}px`, top: `${y - 2}px` })
}

/**
 * Drives the page and collects screenshots on a clock of its own. The film's time grows only by
 * the durations given to look, so slow screenshots and waits for the page do not lengthen it.
 */
class Recorder {
  pictures = []
  time = 0
  at = { x: size.width / 2, y: size.height - 40 }

  constructor(page) {
    this.page = page
  }

  /**
   * Takes a picture that stands for the given milliseconds. At time 800, a plain look is stored at
   * 800 and moves the clock to 880.
   */
  async look(duration = step) {
    this.pictures.push({ png: await this.page.screenshot(), time: this.time })
    this.time += duration
  }

  async type(text) {
    // One picture per letter makes the typing visible: "ines" takes 4 times 80 plus 400, which is
    // 720 ms of film.
    for (const letter of text) {
      await this.page.keyboard.type(letter)
      await this.look()
    }
    await this.look(400)
  }

  /**
   * Shows the key's name before it is pressed and for a while after, 1300 ms of film in all. The
   * wait in the middle gives the page time to react and is not counted.
   */
  async press(key, name = key) {
    await this.page.evaluate((shown) => window.showKey(shown), name)
    await this.look(500)
    await this.page.keyboard.press(key)
    await this.page.waitForTimeout(200)
    await this.look(600)
    await this.page.evaluate(() => window.showKey(''))
    await this.look(200)
  }

  async moveTo(target) {
    const box = await target.boundingBox()
    // Aims at the middle, but at most 40 pixels below the top edge: a target 30 high is met at 15,
    // one 200 high at 40.
    const to = { x: box.x + box.width / 2, y: box.y + Math.min(box.height / 2, 40) }
    const from = this.at
    for (let part = 1; part <= 10; part++) {
      // Eases in and out along a cosine: the share is about 0.02 at the first part, 0.5 at the
      // fifth and 1 at the tenth.
      const share = (1 - Math.cos((Math.PI * part) / 10)) / 2
      const [x, y] = [from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share]
      // Moves the real mouse, which a screenshot does not show; the drawn pointer has to follow by
      // itself.
      await this.page.mouse.move(x, y)
      await this.page.evaluate(([left, top]) => window.showPointer(left, top), [x, y])
      await this.look()
    }
    // The next movement starts here, and click presses at this point.
    this.at = to
  }

  async click(target, rest = 900) {
    await this.moveTo(target)
    await this.look(300)
    await this.page.mouse.click(this.at.x, this.at.y)
    await this.page.waitForTimeout(400)
    await this.look(rest)
  }

  async drag(target, place) {
    await this.moveTo(target)
    await this.page.mouse.down()
    // With the button held down, the ten small steps give the page a run of mouse movements to
    // drag by.
    await this.moveTo(place)
    await this.look(400)
    await this.page.mouse.up()
    await this.page.waitForTimeout(400)
    await this.look(1200)
  }
}

/**
 * The scripts of the films, keyed by the id that filmId gives and that names the file. Each
 * expects an empty new script with the caret in it.
 */
const scenes = {
  /** Enter and Tab give the elements; what they are stands beside them. */
  async 100000001(film) {
    const { page } = film
    await film.look(800)
    await film.type('ext. harbour wall - dawn')
    await film.press('Enter')
    await film.type('The harbour is empty. Boats lie in the mud.')
    await film.press('Enter')
    await film.press('Tab')
    await film.type('ines')
    await film.press('Enter')
    await film.type('High water, six-oh-four.')
    await film.click(page.locator('.element-icon.here'), 1500)
    await page.keyboard.press('Escape')
    await film.look(1200)
  },
  /** The story as cards: written, added, moved. */
  async 100000002(film) {
    const { page } = film
    // Typed straight on the page and not through film, so the text is simply there in the first
    // picture.
    await page.keyboard.type('ext. harbour wall - dawn')
    await film.look(800)
    await film.click(page.getByRole('tab', { name: 'Beats' }))
    for (const beat of ['High water', 'The road in the sea', 'Ines stays']) {
      await film.click(page.getByRole('button', { name: 'Add beat' }).last(), 300)
      await film.type(beat)
    }
    await page.keyboard.press('Escape')
    await film.look(600)
    const act = page.getByRole('region', { name: 'Act 1' })
    await film.drag(act.getByText('Ines stays'), act.getByText('High water'))
    await film.click(page.getByRole('tab', { name: 'Script' }), 1500)
  },
}

/**
 * Turns the screenshots into a VP9 film inside the page, because VideoEncoder belongs to the
 * browser. Pictures go in and encoded chunks come back as base64, since calls between Node and the
 * page carry text more readily than bytes.
 */
async function encode(page, { pictures, time: duration }) {
  const encoded = []
  await page.exposeFunction('keepPicture', (data, time, isKey) => {
    encoded.push({ data: Buffer.from(data, 'base64'), time, isKey })
  })
  await page.evaluate(({ width, height }) => {
    window.encoder = new VideoEncoder({
      output: (chunk) => {
        const bytes = new Uint8Array(chunk.byteLength)
        chunk.copyTo(bytes)
        // One character per byte, as btoa expects.
        const text = bytes.reduce((all, byte) => all + String.fromCharCode(byte), '')
        // Keeps the promise of the latest handover so that the end can wait for it. The timestamp
        // goes from microseconds back to milliseconds.
        window.last = window.keepPicture(btoa(text), chunk.timestamp / 1000, chunk.type === 'key')
      },
      error: (error) => console.error(error),
    })
    window.encoder.configure({ codec: 'vp09.00.31.08', width, height, bitrate: 800_000, latencyMode: 'quality' })
  }, size)
  let lastKey = Number.NEGATIVE_INFINITY
  for (const { png, time } of pictures) {
    // A key frame comes at the start, thanks to the negative infinity, and then at the first
    // picture at least 10 seconds after the last one. Players can only jump in at such frames.
    const keyFrame = time - lastKey >= 10_000
    if (keyFrame) lastKey = time
    await page.evaluate(
      async ([base64, timestamp, isKey]) => {
        const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0))
        // WebCodecs counts in microseconds, hence the time multiplied by 1000 below: 880 ms is
        // passed as 880000.
        const frame = new VideoFrame(await createImageBitmap(new Blob([bytes])), { timestamp })
        window.encoder.encode(frame, { keyFrame: isKey })
        // Frees the picture's memory at once instead of leaving it to the garbage collector.
        frame.close()
      },
      [png.toString('base64'), time * 1000, keyFrame],
    )
  }
  await page.evaluate(async () => {
    // The flush has to come first: it brings out the remaining chunks, and only then does last
    // hold the final handover.
    await window.encoder.flush()
    await window.last
  })
  return webm({ ...size, duration, pictures: encoded })
}

const browser = await chromium.launch({ executablePath: findHeadlessBrowser() })
for (const [id, scene] of Object.entries(scenes)) {
  if (wanted.length > 0 && !wanted.includes(id)) continue
  // A new page and a new account for each film, so that nothing from the one before shows. The
  // time in the email address keeps accounts apart.
  const page = await browser.newPage({ baseURL: address, viewport: size })
  await page.goto('/signup')
  await page.getByLabel('Email address').fill(`film.${Date.now()}@example.org`)
  await page.getByRole('button', { name: 'Create an account' }).click()
  await page.getByRole('button', { name: 'Skip for now' }).click()
  await page.getByLabel('Your password').fill('six-oh-four')
  await page.getByRole('button', { name: 'Agree & Continue' }).click()
  await page.getByRole('button', { name: 'Skip for now' }).click()
  await page.getByRole('button', { name: 'Start a new script' }).click()
  await page.getByLabel('Title', { exact: true }).fill('Slack Water')
  await page.getByRole('button', { name: 'Create script' }).click()
  // The scenes type without clicking first, so the text area must have the focus before they
  // begin.
  await page.locator('#page-text-area [contenteditable=true]:focus').waitFor()
  // Comes after signing up, as loading another page would drop the two functions from window.
  await page.evaluate(showHands)
  await page.waitForTimeout(1000)
  const film = new Recorder(page)
  await scene(film)
  // Needs the page still open, since the encoding runs in it.
  const file = await encode(page, film)
  // Resolved from this script's own place, whatever folder the command is run in.
  writeFileSync(fileURLToPath(new URL(`../../public/films/${id}.webm`, import.meta.url)), file)
  console.log(`${id}: ${Math.round(film.time / 1000)} s, ${Math.round(file.length / 1000)} kB`)
  await page.close()
}
await browser.close()
