import type { Day, Id } from '#domain/ids'
import { clockText, degreeSigns } from '#domain/schedule'
import type { Box, TableRow as Row, Section, StackBox, TextBox } from '../pages'
import { type PaperLanguage, type PaperText, paperLanguages } from '../paper-language'
import { columnsOf, flagIn, headerOf, pictureOf, styleOf, textIn } from './custom'
import type { CallSheetDay } from './day'
import { comesLate, type FirstScene } from './late-calls'
import { type Layout, nameOf, rootId } from './layout'
import { bodyOf, leftOutOf } from './layout-edits'
import { bar, hairline, headFill, heading, inks, px, stack, styled, type TypeLook, type } from './look'
import { skies, warningSign } from './signs'
import { columnsFor, type PresetRow, presetTables, type TableColumn, type TypedPlace, widthOf } from './tables'
import type { WidgetName } from './widgets'

/** What fills a composed page: a day, or only what is known without one. */
export interface Filling {
  language?: PaperLanguage
  day?: CallSheetDay
  script?: string
  project?: string
  startDate?: Day
  unitSystem?: 'metric' | 'imperial'
  /** Only on paper: two that lie side by side are told apart by it. */
  generatedAt?: string
}

/** A text on the page that can be typed into. */
export interface Writable {
  box: TextBox
  /** What it is, for those who don't see where it stands. */
  name: string
  text: string
  place: TypedPlace
  /** The widget that it belongs to: of a table with rows of its own, the row. */
  widget: Id
  /** A call that comes when this has begun already. */
  missed?: FirstScene
  /** Whom it calls isn't available then. */
  isAway?: boolean
}

/** What a text is called, and what stands there as long as it is empty: for its writers, and on paper. */
interface Unwritten {
  name?: string
  placeholder?: string
  printed?: string
  firstScene?: FirstScene
  isAway?: boolean
}

export interface DrawnSheet {
  sections: Section[]
  /** By the ids of their boxes. */
  writables: ReadonlyMap<string, Writable>
}

const letter = { width: 612, height: 792 }
const margin = 40 * px
const innerWidth = letter.width - 2 * margin
const gap = 16
const columnGap = 20 * px
const footHeight = 20 * px
/** "-11 °C" stands on one line. */
const degreesWidth = 56 * px
/** Fewer rows than these stand in one column, however wide the page is. */
const fewRows = 12

const cellLooks: Readonly<Record<TableColumn['look'], TypeLook>> = {
  code: { align: 'center', padding: [4 * px, 0] },
  time: { align: 'center', bold: true, padding: [4 * px, 0] },
  'light-time': { align: 'center', padding: [4 * px, 0] },
  written: { isWritten: true },
  names: { isWritten: true, size: 10, padding: [4 * px, 3 * px] },
  plain: {},
  group: { bold: true },
}

const lines: ReadonlySet<WidgetName> = new Set(['ProjectTitle', 'DayLabel', 'ShootingDate', 'Weather', 'Text'])

/** How much room a picture may take of a page. */
const tallest = 0.9 * (letter.height - 2 * margin)

const isBlank = (box: Box): boolean => box.kind === 'stack' && !box.padding && box.boxes.every(isBlank)

class SheetDrawer {
  readonly writables = new Map<string, Writable>()
  private readonly language: PaperLanguage
  private readonly say: PaperLanguage['say']
  /** What is drawn just now. */
  private widgetId: Id = rootId

  constructor(
    private readonly layout: Layout,
    private readonly filling: Filling,
    /** It shows more than paper: what is empty, too, and where one can write. */
    private readonly isDesigned: boolean,
  ) {
    this.language = filling.language ?? paperLanguages.en
    this.say = this.language.say
  }

  sections(): Section[] {
    return this.layout[rootId]!.nodes.flatMap((id, index): Section[] => {
      const content = this.blocks(id, innerWidth)
      if (index > 0 && !this.isDesigned && isBlank(content)) return []
      return [
        {
          ...letter,
          margins: { top: margin, right: margin, bottom: margin + footHeight, left: margin },
          head: (page) => (page === 1 ? bar(3, inks.text) : this.runningHead()),
          foot: this.isDesigned ? undefined : (page, pages) => this.foot(page, pages),
          content: { kind: 'stack', boxes: [content], padding: [10 * px, 0], id },
        },
      ]
    })
  }

  private runningHead(): Box {
    const { day } = this.filling
    const look = { size: 12, leading: 16 }
    const date = day?.date && this.language.longDate(day.date)
    return {
      ...stack([
        bar(3, inks.text),
        {
          kind: 'columns',
          padding: [8 * px, 0],
          boxes: [
            type(this.title(), { ...look, isWritten: true }),
            type(day?.crewCall ? `${this.say('Crew call')} ${day.crewCall}` : '', { ...look, align: 'center' }),
            type([day?.label, date].filter(Boolean).join(', '), { ...look, align: 'right' }),
          ],
        },
      ]),
    }
  }

  private foot(page: number, pages: number): Box {
    const { day, generatedAt } = this.filling
    const look = { leading: 14, color: inks.muted }
    return {
      kind: 'columns',
      padding: [3 * px, 0],
      boxes: [
        type(generatedAt ? `${this.say('Generated')} ${generatedAt}` : '', look),
        type(day?.unit ?? '', { ...look, align: 'center', isWritten: true }),
        type(`${page} / ${pages}`, { ...look, align: 'right' }),
      ],
    }
  }

  private title = () => this.filling.script || this.filling.project || ''

  /** What is typed is written over the page where the page has it. */
  private typed(text: string, look: TypeLook, place: TypedPlace, unwritten: Unwritten): TextBox {
    const { placeholder = '', printed = '', name = placeholder, firstScene, isAway } = unwritten
    const id = JSON.stringify(place)
    const box = type(text || printed, { ...look, id })
    const missed = firstScene && comesLate(text || printed, firstScene) ? firstScene : undefined
    this.writables.set(id, { box, name, text, place, widget: this.widgetId, missed, isAway })
    return text || !this.isDesigned
      ? box
      : type(placeholder, { ...look, id, color: look.color === inks.paper ? inks.none : inks.faint })
  }

  private custom = (id: Id, ...path: string[]): TypedPlace => ({ in: 'layout', id, path })

  /** Lines of the sheet's head stand close to each other, tables and notes apart. */
  private blocks(id: Id, width: number): Box {
    const groups: Box[][] = []
    let wasLine = false
    for (const child of this.layout[id]!.nodes) {
      const box = this.widget(child, width)
      if (!box) continue
      const isLine = lines.has(nameOf(this.layout, child)!)
      if (isLine && wasLine) groups.at(-1)!.push(box)
      else groups.push([box])
      wasLine = isLine
    }
    return stack(
      groups.map((group) => (group.length === 1 ? group[0] : stack(group, 4))),
      gap,
    )
  }

  private widget(id: Id, width: number): Box | undefined {
    const box = this.within(id, () => this.content(id, width))
    return box && { ...box, id }
  }

  private within<T>(id: Id, draw: () => T): T {
    const before = this.widgetId
    this.widgetId = id
    const drawn = draw()
    this.widgetId = before
    return drawn
  }

  private content(id: Id, width: number): Box | undefined {
    switch (nameOf(this.layout, id)) {
      case 'TwoColumn':
      case 'ThreeColumn':
        return this.columns(id, width)
      case 'Spacer':
        return { kind: 'stack', boxes: [], padding: [(gap * px) / 2, 0] }
      case 'ProjectTitle':
        return this.projectTitle(id)
      case 'DayLabel':
        return type(this.filling.day?.label ?? this.say('day N of M'), styled(styleOf(this.layout, id)))
      case 'ShootingDate': {
        const date = this.filling.day ? this.filling.day.date : this.filling.startDate
        return date || this.isDesigned
          ? type(date ? this.language.longDate(date) : '–', styled(styleOf(this.layout, id)))
          : undefined
      }
      case 'CrewCall':
        return this.crewCall(id)
      case 'Weather':
        return this.weather()
      case 'KeyContacts':
        return this.keyContacts()
      case 'DayNotes':
        return this.dayNotes()
      case 'DepartmentNotes':
        return this.departmentNotes()
      case 'Callout':
        return this.callout(id)
      case 'Text': {
        const text = textIn(this.layout, id, 'text') ?? ''
        if (!text && !this.isDesigned) return undefined
        const look = { ...styled(styleOf(this.layout, id)), isWritten: true }
        return stack([this.typed(text, look, this.custom(id, 'text'), { placeholder: this.say('Text') })])
      }
      case 'Image':
        return this.image(id, width)
      case 'Table':
        return this.table(id, width)
      case 'CustomTable':
        return this.customTable(id)
      default:
        return undefined
    }
  }

  private columns(id: Id, width: number): Box | undefined {
    const { nodes } = this.layout[id]!
    const own = (width - columnGap * (nodes.length - 1)) / nodes.length
    const boxes = nodes.map((child): Box => {
      const content = this.blocks(child, own)
      if (!this.isDesigned) return content
      // Somewhere to drop things into.
      const free: Partial<StackBox> = isBlank(content) ? { padding: [gap * px, 0], frame: hairline } : {}
      return { kind: 'stack', boxes: [content], id: child, ...free }
    })
    return !this.isDesigned && boxes.every(isBlank) ? undefined : { kind: 'columns', gap: columnGap, boxes }
  }

  private projectTitle(id: Id): Box {
    const { project = '', day } = this.filling
    const isSame = project.trim().toLowerCase() === this.title().trim().toLowerCase()
    // Of a series the title says nothing of the episode.
    const version = [this.filling.script ? undefined : day?.script, day?.version].filter(Boolean).join(' - ')
    return stack([
      type(this.title(), { ...styled(styleOf(this.layout, id)), isWritten: true }),
      day?.unit ? type(day.unit, { size: 14, leading: 18, bold: true, isWritten: true }) : undefined,
      project && !isSame ? type(project, { size: 12, leading: 16, isWritten: true, color: inks.muted }) : undefined,
      version ? type(version, { leading: 14, color: inks.muted }) : undefined,
    ])
  }

  private crewCall(id: Id): Box {
    const look = styled(styleOf(this.layout, id))
    const { day } = this.filling
    const place: TypedPlace = { in: 'schedule', id: day?.dayId ?? '', path: ['crewCall'], holds: 'time' }
    return stack([
      type(this.say('Crew call'), { size: 12, leading: 16, bold: true, align: look.align }),
      day
        ? this.typed(day.crewCall ?? '', look, place, {
            name: this.say('Crew call'),
            placeholder: day.callTime,
            printed: day.callTime,
            firstScene: day.firstScene,
          })
        : type('00:00', { ...look, color: inks.none }),
    ])
  }

  private weather(): Box | undefined {
    const { day, unitSystem = 'metric' } = this.filling
    const { weather = {} } = day ?? {}
    if (!this.isDesigned && Object.values(weather).every((value) => value === undefined)) return undefined
    const { conditions = '', conditionCode = '', sunrise, sunset } = weather
    const unit = degreeSigns[unitSystem]
    const written = (field: string, text: string, look: TypeLook, unwritten: Unwritten, holds?: 'degrees') => {
      if (!day) return type(unwritten.printed ?? '', look)
      const place: TypedPlace = { in: 'schedule', id: day.dayId, path: ['weather', field], date: day.date, holds }
      return this.typed(text, look, place, unwritten)
    }
    const degrees = (field: 'low' | 'high') => {
      const look = { size: 14, leading: 16, bold: true, align: 'center' } as const
      const value = weather[field]
      const none = `—\u00a0${unit}`
      const text = value === undefined ? '' : `${Math.round(value)}\u00a0${unit}`
      const unwritten = { name: this.say(field), placeholder: none, printed: none }
      return stack([
        written(field, text, look, unwritten, 'degrees'),
        type(this.say(field), { leading: 12, align: 'center', color: inks.muted }),
      ])
    }
    const time = (value: number | undefined) => (value === undefined ? '—' : clockText(value))
    const sky = skies[conditionCode]
    const icon: Box[] = sky ? [{ kind: 'picture', height: 32 * px, picture: { outline: sky, color: inks.muted } }] : []
    return stack([
      {
        kind: 'columns',
        gap: 8 * px,
        widths: [{ share: 1 }, degreesWidth, ...icon.map(() => 32 * px), degreesWidth],
        boxes: [type(''), degrees('low'), ...icon, degrees('high')],
      },
      conditions || this.isDesigned
        ? written(
            'conditions',
            conditions,
            { leading: 14, align: 'right', color: inks.muted },
            { placeholder: this.say('Weather') },
          )
        : undefined,
      {
        ...type('', { leading: 14, align: 'right' }),
        runs: [
          { text: time(sunrise), bold: true, color: inks.text },
          { text: ` ${this.say('sunrise')}  `, color: inks.muted },
          { text: time(sunset), bold: true, color: inks.text },
          { text: ` ${this.say('sunset')}`, color: inks.muted },
        ],
      },
    ])
  }

  private keyContacts(): Box | undefined {
    const contacts = this.filling.day?.keyContacts ?? []
    if (contacts.length === 0)
      return this.isDesigned ? type(this.say('Key Contacts...'), { color: inks.faint }) : undefined
    const small = { size: 11, leading: 14 }
    return stack([
      heading(this.say('Key contacts')),
      ...contacts.map(
        ({ name, role, phone }): Box => ({
          kind: 'columns',
          isWhole: true,
          padding: [4 * px, 0],
          ruleAbove: hairline,
          widths: [{ share: 3 }, { share: 2 }],
          boxes: [
            stack([type(name, { ...small, bold: true }), type(role, { ...small, color: inks.muted })]),
            type(phone, { size: 14, leading: 28, bold: true, align: 'right' }),
          ],
        }),
      ),
    ])
  }

  private dayNotes(): Box | undefined {
    const { day } = this.filling
    if (!day?.note && !this.isDesigned) return undefined
    const look: TypeLook = { size: 11, leading: 15, isWritten: true }
    return stack([
      heading(this.say('Notes')),
      day &&
        this.typed(
          day.note,
          look,
          { in: 'schedule', id: day.dayId, path: ['note'] },
          { name: this.say('Notes'), placeholder: this.say('Notes...') },
        ),
    ])
  }

  private departmentNotes(): Box | undefined {
    const { day } = this.filling
    const notes = day?.departmentNotes ?? {}
    const shown = (day?.departments ?? []).filter((name) => this.isDesigned || notes[name]?.trim())
    if (shown.length === 0 && !this.isDesigned) return undefined
    const small = { size: 11, leading: 14 }
    return stack([
      heading(this.say('Department Notes')),
      ...shown.map((name): Box => {
        const note = notes[name] ?? ''
        const place: TypedPlace = { in: 'schedule', id: day!.dayId, path: ['departmentNotes', name] }
        return {
          kind: 'columns',
          ruleAbove: hairline,
          padding: [3 * px, 0],
          widths: [66 * px, { share: 1 }],
          boxes: [
            type(name, { ...small, ...(note ? { bold: true } : { color: inks.faint }) }),
            this.typed(note, { ...small, isWritten: true }, place, {
              name: `${this.say('Notes')}: ${name}`,
              placeholder: this.say('Notes...'),
            }),
          ],
        }
      }),
    ])
  }

  private callout(id: Id): Box | undefined {
    const title = textIn(this.layout, id, 'title') ?? ''
    const text = textIn(this.layout, id, 'text') ?? ''
    if (!title && !text && !this.isDesigned) return undefined
    const look = { ...styled(styleOf(this.layout, id)), isWritten: true, color: inks.paper }
    const size = look.size ?? 12
    const part = (key: string, value: string, own: TypeLook, placeholder: PaperText) =>
      value || this.isDesigned
        ? this.typed(value, { ...look, ...own }, this.custom(id, key), { placeholder: this.say(placeholder) })
        : undefined
    return {
      kind: 'columns',
      isWhole: true,
      fill: inks.text,
      padding: [8 * px, 12 * px],
      gap: 10 * px,
      widths: [(size + 4) * px, { share: 1 }],
      boxes: [
        { kind: 'picture', height: (size + 4) * px, picture: { outline: warningSign, color: inks.paper } },
        stack([part('title', title, { bold: true }, 'What everybody has to know'), part('text', text, {}, 'And why')]),
      ],
    }
  }

  private image(id: Id, width: number): Box | undefined {
    const picture = pictureOf(this.layout, id)
    if (picture) {
      const { scriptId, imageKey } = picture
      const height = Math.min(tallest, (width * picture.height) / picture.width)
      return { kind: 'picture', height, picture: { scriptId, imageKey } }
    }
    if (!this.isDesigned) return undefined
    return type(this.say('Upload image'), {
      align: 'center',
      color: inks.faint,
      frame: hairline,
      padding: [24 * px, 0],
    })
  }

  private headRow = (headers: readonly Box[]): Row[] => [{ cells: headers }]

  private headCell = (text: PaperText | undefined): TextBox =>
    type(text === undefined ? '#' : this.say(text), { ...headLook, fill: headFill, frame: hairline })

  private table(id: Id, width: number): Box | undefined {
    const { props } = this.layout[id]!
    const preset = presetTables[props['data-key']!]
    if (!preset) return undefined
    const { day } = this.filling
    const rows = day ? this.rowsOf(id, preset.rows(day)) : []
    if (rows.length === 0 && !this.isDesigned) return undefined
    const ofDay = props['data-key'] === 'advance-schedule' ? day?.advanceTitle : undefined
    const title = textIn(this.layout, id, 'title') ?? ofDay ?? this.say(preset.title)
    const columns = columnsFor(preset, day)
    const isGrouped = columns.some(({ look }) => look === 'group')
    const tableOf = (shown: typeof rows): Box => ({
      kind: 'table',
      widths: columns.map((column) => widthOf(column, day)),
      head: this.headRow(columns.map(({ header }) => this.headCell(header))),
      rows: shown.map((row, index) =>
        this.within(row.nodeId ?? id, () => this.presetRow(columns, row, isGrouped, shown[index - 1])),
      ),
    })
    const isWide = isGrouped && width > 0.9 * innerWidth && rows.length > fewRows
    const half = isWide ? halfOf(rows, ({ cells }) => cells[columns[0]!.key]?.text) : rows.length
    const boxes = [rows.slice(0, half), rows.slice(half)].map(tableOf)
    return stack([this.tableTitle(id, title), isWide ? { kind: 'columns', gap: columnGap, boxes } : boxes[0]])
  }

  private tableTitle(id: Id, title: string): Box | undefined {
    if (!title && !this.isDesigned) return undefined
    const look = { size: 12, leading: 20, bold: true, staysWithNext: true }
    return this.typed(title, look, this.custom(id, 'title'), { placeholder: this.say('Table') })
  }

  /** A table whose rows are its own shows those first, then whom the day has besides: nobody is forgotten. */
  private rowsOf(tableId: Id, ofDay: readonly PresetRow[]): (PresetRow & { nodeId?: Id })[] {
    if (!flagIn(this.layout, tableId, 'custom-rows')) return [...ofDay]
    const byId = new Map(ofDay.map((row) => [row.id, row]))
    const leftOut = leftOutOf(this.layout, tableId)
    const bodyId = this.layout[tableId]!.nodes[0]
    const own = (this.layout[bodyId ?? '']?.nodes ?? []).flatMap((nodeId): (PresetRow & { nodeId: Id })[] => {
      const itemId = this.layout[nodeId]!.props['item-id'] ?? ''
      const row = byId.get(itemId)
      byId.delete(itemId)
      if (!row) return []
      const cells = Object.entries(row.cells).map(([key, cell]) => {
        const typed = textIn(this.layout, nodeId, key)
        // What stands in the schedule is written there, unless the row has had a text of its own before.
        return [
          key,
          cell.place && !typed ? cell : { ...cell, text: typed ?? cell.text, place: this.custom(nodeId, key) },
        ]
      })
      return [{ id: row.id, nodeId, cells: Object.fromEntries(cells) }]
    })
    return [...own, ...[...byId.values()].filter(({ id }) => !leftOut.has(id))]
  }

  private presetRow(
    columns: readonly TableColumn[],
    { id, cells, nodeId }: PresetRow & { nodeId?: Id },
    isGrouped: boolean,
    before: PresetRow | undefined,
  ): Row {
    const group = columns[0]!.key
    const rowName = (cells['role'] ?? cells['scene'] ?? cells['category'])?.text
    const isSame = isGrouped && before?.cells[group]?.text === cells[group]?.text
    const name = cells[group]?.text
    const goesOn: TypeLook = { size: 11, leading: 14, ...cellLooks.group, padding: [3 * px, 0] }
    const goesOnAs: Row = {
      cells: [{ ...type(name ? `${name}  ${this.say('continued')}` : '', goesOn), span: columns.length }],
    }
    return {
      ...(isGrouped && !isSame && { goesOnAs }),
      cells: columns.map(({ key, header, look }, index) => {
        const cell = cells[key] ?? { text: '' }
        const grid: TypeLook = isGrouped
          ? { padding: [3 * px, index === 0 || look === 'time' ? 0 : 6 * px], ...(!isSame && { ruleAbove: hairline }) }
          : { padding: [4 * px, 6 * px], frame: hairline }
        const own: TypeLook = { size: 11, leading: 14, ...grid, ...cellLooks[look], ...(isGrouped && grid) }
        const isRepeated = isSame && key === group
        const text = isRepeated ? '' : cell.text
        const name = [header && this.say(header), rowName].filter(Boolean).join(', ')
        const placeholder = isRepeated ? '' : '...'
        const { place, firstScene, isAway } = cell
        const box = place ? this.typed(text, own, place, { name, placeholder, firstScene, isAway }) : type(text, own)
        return index === 0 && !cell.place ? { ...box, id: nodeId ?? `${this.widgetId} ${id}` } : box
      }),
    }
  }

  /** One with a title is a grid, one without it a strip between two rules, and one without headers a plain list. */
  private customTable(id: Id): Box | undefined {
    const columns = columnsOf(this.layout, id)
    const isPlain = flagIn(this.layout, id, 'hide-headers') && flagIn(this.layout, id, 'hide-title')
    const isStrip = !isPlain && flagIn(this.layout, id, 'hide-title')
    const rows = (this.layout[bodyOf(this.layout, id) ?? '']?.nodes ?? []).filter(
      (row) => this.isDesigned || this.saysSomething(row, columns, isPlain),
    )
    if (rows.length === 0 && !this.isDesigned) return undefined
    if (rows.length === 0 && isPlain) return type(this.say('Custom Table'), { color: inks.faint })
    const isName = (index: number) => isPlain && index === 0 && columns.length > 1
    const cellLook = (index: number): TypeLook => {
      if (isPlain) return { size: 10, leading: 14, ...(isName(index) && { color: inks.muted, isWritten: false }) }
      if (isStrip) return { padding: [0, 2 * px], align: 'center' }
      return { padding: [4 * px, 6 * px], frame: hairline }
    }
    const header = (column: Id) => {
      const look = { ...headLook, ...(isStrip ? { size: 10 } : { fill: headFill, frame: hairline }) }
      return this.typed(headerOf(this.layout, id, column), look, this.custom(id, 'column-headers', column, 'header'), {
        placeholder: this.say('header'),
      })
    }
    const table: Box = {
      kind: 'table',
      widths: columns.map((_column, index) => (isName(index) ? 54 * px : { share: 1 })),
      head: flagIn(this.layout, id, 'hide-headers') ? [] : this.headRow(columns.map(header)),
      rows: rows.map((row) =>
        this.within(row, () => ({
          cells: columns.map((column, index) => {
            const { align, ...style } = styled(styleOf(this.layout, row))
            const look = { isWritten: !isStrip, ...style, ...cellLook(index), ...(align !== 'left' && { align }) }
            return this.typed(textIn(this.layout, row, column) ?? '', look, this.custom(row, column), {
              name: headerOf(this.layout, id, column) || this.say('Text'),
              placeholder: '...',
            })
          }),
        })),
      ),
      ...(isStrip && { ruleAbove: inks.text, ruleBelow: inks.text, padding: [4 * px, 0] }),
    }
    const title = textIn(this.layout, id, 'title') ?? ''
    return stack([flagIn(this.layout, id, 'hide-title') ? undefined : this.tableTitle(id, title), table])
  }

  /** A name alone, with nothing beside it, tells nobody anything. */
  private saysSomething(row: Id, columns: readonly Id[], isPlain: boolean): boolean {
    const said = isPlain && columns.length > 1 ? columns.slice(1) : columns
    return said.some((column) => textIn(this.layout, row, column)?.trim())
  }
}

/** Where the second column begins: with a group of its own, if one does so near the middle. */
function halfOf<T>(rows: readonly T[], groupOf: (row: T) => string | undefined): number {
  const middle = Math.ceil(rows.length / 2)
  const beginnings = rows.flatMap((row, at) => (at > 0 && groupOf(row) !== groupOf(rows[at - 1]!) ? [at] : []))
  const nearest = beginnings.toSorted((a, b) => Math.abs(a - middle) - Math.abs(b - middle))[0] ?? middle
  return Math.abs(nearest - middle) <= rows.length / 6 ? nearest : middle
}

const headLook: TypeLook = { size: 9, leading: 12, align: 'center', color: inks.muted, padding: [2 * px, 2 * px] }

export function drawSheet(layout: Layout, filling: Filling, isDesigned = false): DrawnSheet {
  const drawer = new SheetDrawer(layout, filling, isDesigned)
  return { sections: drawer.sections(), writables: drawer.writables }
}
