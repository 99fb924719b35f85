import { linkTarget } from '#domain/document'

/** What a copied page carries beside its text. */
const unseen = 'script, style, head, title, template, noscript, [hidden], [style*="mso-hide:all"]'

/** What style sheets say that the tags don't. */
const styled = [
  ['b', ({ fontWeight }: CSSStyleDeclaration) => fontWeight === 'bold' || Number(fontWeight) >= 600],
  ['i', ({ fontStyle }: CSSStyleDeclaration) => fontStyle === 'italic'],
  ['u', ({ textDecoration }: CSSStyleDeclaration) => textDecoration.includes('underline')],
  ['s', ({ textDecoration }: CSSStyleDeclaration) => textDecoration.includes('line-through')],
] as const

const unwrap = (element: Element) => element.replaceWith(...element.childNodes)

function wrapContent(element: Element, tag: string): void {
  const wrapper = element.ownerDocument.createElement(tag)
  wrapper.append(...element.childNodes)
  element.append(wrapper)
}

/** Styles become tags. Google Docs puts everything that it copies into a <b> of normal weight. */
function tagStyles(page: Element): void {
  for (const element of page.querySelectorAll<HTMLElement>('[style]')) {
    if (element.matches('b, strong') && /^(normal|[1-5]00)$/.test(element.style.fontWeight)) unwrap(element)
    else if (element.matches('i, em') && element.style.fontStyle === 'normal') unwrap(element)
    else if (element.matches('span, font, a'))
      for (const [tag, has] of styled) if (has(element.style)) wrapContent(element, tag)
  }
  // That headings are bold and links underlined is how they look there, not what the writer marked.
  for (const element of page.querySelectorAll(':is(h1, h2, h3, h4, h5, h6) :is(b, strong), a u, u:has(> a:only-child)'))
    unwrap(element)
}

/** Only links that may be opened stay; one without a scheme leads to a place in the page that it was copied from. */
function keepSafeLinks(page: Element): void {
  for (const link of page.querySelectorAll('a:not([data-footnote])')) {
    const address = link.getAttribute('href') ?? ''
    if (/^\w+:/.test(address) && linkTarget(address)) continue
    unwrap(link)
  }
}

/** Word writes the items of a list as paragraphs, with the sign in front as text. */
function readWordLists(page: Element): void {
  const items = page.querySelectorAll<HTMLElement>('[style*="mso-list:"]')
  for (const item of items) {
    const [, level = '1'] = /mso-list:[^:;]*\blevel(\d)/.exec(item.getAttribute('style') ?? '') ?? []
    const sign = item.querySelector('[style*="mso-list:Ignore"], [style*="mso-list: Ignore"]')
    if (!sign) continue
    const isNumbered = /^\s*\(?\w{1,4}[.)]/.test(sign.textContent)
    sign.remove()
    const { ownerDocument } = item
    const [list, entry] = [ownerDocument.createElement(isNumbered ? 'ol' : 'ul'), ownerDocument.createElement('li')]
    entry.append(...item.childNodes)
    list.append(entry)
    item.replaceWith(list)
    const before = list.previousElementSibling
    joinList(before?.matches('ul, ol') ? before : undefined, list, Number(level))
  }
}

/** Puts the one item of a list at its level of the list before it, where there is one. */
function joinList(before: Element | undefined, list: Element, level: number): void {
  const last = before?.lastElementChild
  if (!before || !last) return
  if (level > 1) {
    const inner = last.lastElementChild?.matches('ul, ol') ? last.lastElementChild : undefined
    if (inner) joinList(inner, list, level - 1)
    else last.append(list)
  } else if (before.tagName === list.tagName) {
    before.append(...list.children)
    list.remove()
  } else before.after(list)
}

const footnoteNumber = /^\s*[[(]?(?:\d{1,4}|[ivxlc]{1,7}|\*{1,3})[\])]?\s*$/i
const nameOf = (link: Element) => link.id || link.getAttribute('name')

/**
 * Where a footnote stands and what it says lead to each other: Word, LibreOffice and Google Docs write them so. The first
 * becomes "*" as in our texts, the second a sign without text in front of its paragraph.
 */
function markFootnotes(page: Element): void {
  const links = [...page.querySelectorAll('a[href^="#"]')].filter((link) => footnoteNumber.test(link.textContent))
  const byName = new Map(links.map((link) => [nameOf(link), link]))
  const targetOf = (link: Element) => byName.get(link.getAttribute('href')!.slice(1))
  let count = 0
  for (const link of links) {
    const note = targetOf(link)
    const paragraph = note?.closest('p, li, div')
    if (!note || !paragraph || note === link || targetOf(note) !== link || link.hasAttribute('data-footnote')) continue
    count += 1
    link.textContent = '*'
    note.textContent = ''
    link.setAttribute('data-footnote', `${count}`)
    note.setAttribute('data-footnote', `${count}`)
    page.append(paragraph)
  }
  // The line above them.
  if (count) for (const line of page.querySelectorAll('hr[width="33%"]')) line.remove()
}

/**
 * The page that another program copied, read without running it or loading anything, with tags for what counts in a
 * script: bold, italic, underlined and struck text, links, headings and lists.
 */
export function readCopiedPage(html: string): HTMLElement {
  const { body } = new DOMParser().parseFromString(html, 'text/html')
  for (const element of body.querySelectorAll(unseen)) element.remove()
  markFootnotes(body)
  readWordLists(body)
  tagStyles(body)
  keepSafeLinks(body)
  return body
}
