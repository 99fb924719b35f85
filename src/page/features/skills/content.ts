/*
 * Holds the lessons and films that teach the application, and the categories they are listed in.
 * It is data with a few helpers: lessons are written out as steps that name events, selectors and
 * conditions, while films are built by small functions from a film's key and a description.
 * Everything goes into one private list, from which a lookup by id is made for the outside.
 * Categories and the after field refer to skills by id alone, so the order of the list doesn't
 * matter to them.
 */
import { type AppEvent, event, type Subscribe, setting } from '#page/core'
import type { ColorName, IconId, ShortcutSpec } from '#page/kit'
import { type FilmKey, films } from '../videos'
import type { Deeds, SkillId } from './types'

/** Its key and its English; **what matters** is bold. */
export type Text = readonly [key: string, text: string]

/**
 * A part has one of these keys, and the key that is present tells what kind it is. A step lines up
 * several: the first one about the palette has an icon, then a text, then the shortcut. A new kind
 * needs its own key here, and whatever draws the parts has to know it.
 */
export type Part =
  | { info: Text }
  | { icon: IconId }
  /** What one is to type. */
  | { type: Text }
  | { shortcut: ShortcutSpec }
  /** A button that goes on. */
  | { cta: Text }

/** At most 25 words. */
export interface Step {
  /**
   * A step needs some way on. In the list below each step either names what finishes it in done or
   * closes its parts with the Next button; one with neither would leave the reader with nothing to
   * do but skip it.
   */
  parts: readonly Part[]
  /** Selectors of what is pointed at. The way there begins with the last: the first that can be seen gets the ring. */
  at?: readonly string[]
  /** Makes the window ready for it. */
  start?: readonly AppEvent[]
  /** What leads on, whichever way somebody does it. */
  done?: Deeds
  /** Does it for whoever skips the step. What changes a text or a setting isn't done for anybody. */
  skip?: AppEvent
  /** It is so already: nobody is asked for it. */
  isSo?: (subscribe: Subscribe) => boolean
}

/**
 * Comes in two shapes that the type doesn't keep apart: a lesson has steps and no film, a film has
 * its key and an empty list of steps. Code that walks through the steps has to expect none.
 */
export interface Skill {
  /**
   * Has to be unique in the list, since the lookup is keyed by it and a second entry with the same
   * id would replace the first without a word.
   */
  id: SkillId
  title: Text
  /**
   * May be missing, as it is for the first of the two beats videos, so whoever shows it needs to
   * manage without.
   */
  description?: Text
  /** It is said without being asked for, until it is learned. */
  isOpen?: true
  /** Other words that people may look for. */
  keywords: string
  /** How much it takes. */
  clicks?: number
  /**
   * For a film this is copied from the film's own entry. A lesson has it written by hand, and each
   * lesson here gives either clicks or seconds, not both.
   */
  seconds?: number
  /** It is shown in a film, not in the writer's own window. */
  film?: FilmKey
  /** Offered to whoever knows this one. */
  after?: SkillId
  /**
   * Has no done of its own, so it needs a button to lead on; both lessons that have an intro close
   * it with the one that says "Let's go!".
   */
  intro?: readonly Part[]
  /**
   * The order matters, because later steps rest on earlier ones: focus mode is switched on in the
   * first and off in the second, and the full history is opened before the arrow back is
   * explained. Turning them round would ask for something that isn't on the screen.
   */
  steps: readonly Step[]
}

/**
 * Closes an intro. The steps use the other button, so the two texts can be translated and changed
 * apart from each other.
 */
const go: Part = { cta: ['skills.go', "Let's go!"] }
/**
 * For steps that no event can finish, such as reading an explanation or writing a few words. They
 * have no done, and without this button nothing in them would lead on.
 */
const next: Part = { cta: ['skills.next', 'Next'] }

/**
 * Somebody who never chose a theme has nothing stored and counts as following the system. The
 * steps about themes compare with this value, so without the fallback they would ask such a person
 * for what is already so.
 */
const theme = (subscribe: Subscribe) => subscribe('user-setting', setting('display', 'theme')) ?? 'system'
/**
 * Two arrays are never equal by ===, so the path is joined first: display and theme become
 * "display,theme", and any other setting gives another text. The value isn't looked at, so a step
 * that uses this is done by whichever theme somebody picks, not only by the one it suggests.
 */
const isTheme = ({ path }: { path: readonly string[] }) => path.join() === 'display,theme'

/** Where the tab of a sidebar is, and where it is when that is closed. */
const leftTab = (key: string) => [`#sidebar-tab-${key}-btn`, '#sidebar-btn']

/** A row of the settings, and the way there when they are closed. */
const inSettings = (row: string) => [`#settings-${row}`, '#nav-bar-settings-button']

/**
 * What an entry for a film still has to say for itself. The id, the film and the empty steps are
 * filled in by the helper below and can't be given here. Seconds can: the description is spread
 * last, so a number given there would win over the film's own length.
 */
type About = Omit<Skill, 'id' | 'film' | 'steps'>

/** What is shown in a film, not in the writer's own window. */
const shownIn = (film: FilmKey, id: SkillId, about: About): Skill => ({
  id,
  film,
  seconds: films[film].seconds,
  steps: [],
  ...about,
})

/**
 * For the usual case in which film and skill have the same name. The type accepts only a key that
 * is both, so a film that stands under another id has to go through shownIn, as the one about
 * private drafts does.
 */
const film = (id: FilmKey & SkillId, about: About): Skill => shownIn(id, id, about)

/**
 * Shared by two entries that show the same film under different ids. They differ only in the skill
 * they come after, collaboration for one and branches for the other, so a change to title,
 * description or keywords reaches both.
 */
const privateDrafts: About = {
  title: ['skills.private-film', 'How to Create Private Drafts'],
  description: ['skills.private-film.about', 'Try it where nobody looks, and bring back what is good.'],
  keywords: 'private,copy,branch,draft,alone',
}

/**
 * Not exported: other code gets at a skill through the lookup by id. An entry may name a later one
 * in after, since that is only an id and nothing is looked up while the list is built. Selectors
 * go from the goal back to the way there. For the plus in Notes they are the plus, the tab and the
 * sidebar button: with the sidebar closed the ring is on the last, once it is open on the tab, and
 * then on the plus itself.
 */
const all: readonly Skill[] = [
  {
    id: 'learn-how-to-learn',
    title: ['skills.learn', 'Learn how to learn'],
    description: ['skills.learn.about', 'Where these lessons are, and how they work.'],
    keywords: 'skills,help,tutorial,guide,sidebar',
    seconds: 30,
    intro: [
      { icon: 'phosphor/graduation-cap' },
      {
        info: [
          'skills.learn.intro',
          'A lesson points at things in your own window, and goes on when you have used them.',
        ],
      },
      go,
    ],
    steps: [
      {
        parts: [{ info: ['skills.learn.1', 'This button puts the sidebar away, and brings it back. **Press it.**'] }],
        at: ['#sidebar-right-btn'],
        done: { 'toggle-right-sidebar-pin': true },
        skip: event('toggle-right-sidebar-pin', { close: true }),
        // There is no room for it to stay: it comes and goes with the pointer.
        isSo: (subscribe) => subscribe('narrow-window?'),
      },
      {
        parts: [
          {
            info: [
              'skills.learn.2',
              '**The same button** brings it back. What you have yet to try waits there, under Skills.',
            ],
          },
        ],
        at: ['#sidebar-right-btn'],
        done: { 'toggle-right-sidebar-pin': true, 'select-right-sidebar-tab': ({ tab }) => tab === 'skills' },
        skip: event('toggle-right-sidebar-pin', { open: true }),
      },
    ],
  },
  {
    id: 'one-shortcut',
    title: ['skills.palette', 'One shortcut to rule them all'],
    description: ['skills.palette.about', 'Whatever the application can do, you find it by its name.'],
    keywords: 'command-k,ctrl-K,command palette,commands',
    seconds: 30,
    steps: [
      {
        parts: [
          { icon: 'phosphor/command' },
          { info: ['skills.palette.1', 'All that can be done here has a name. These keys find it:'] },
          { shortcut: { mod: true, key: 'k' } },
        ],
        done: { 'open-palette': true },
        skip: event('open-palette', {}),
      },
      {
        parts: [
          { icon: 'phosphor/moon' },
          { info: ['skills.palette.2', 'Type this and press Enter:'] },
          { type: ['skills.palette.dark', 'theme dark'] },
        ],
        done: { 'set-user-setting': isTheme },
        // Compares with the value of the setting, which is night, not with the words that are
        // typed. Somebody who has another theme, or none stored, is asked; somebody who has this
        // one already isn't made to choose it again.
        isSo: (subscribe) => theme(subscribe) === 'night',
      },
      {
        parts: [
          { icon: 'phosphor/sun' },
          { info: ['skills.palette.3', 'By day and by night like your other windows? The same keys, and then:'] },
          { type: ['skills.palette.system', 'follow system'] },
        ],
        done: { 'set-user-setting': isTheme },
        // Depends on what came before. Whoever has just chosen the dark theme is no longer at
        // system and gets this step, while somebody with no theme stored counts as system and
        // doesn't. It is therefore the current setting that decides, not whether the step before
        // was done.
        isSo: (subscribe) => theme(subscribe) === 'system',
      },
    ],
  },
  {
    id: 'changing-paragraph-type',
    title: ['skills.element', 'Changing paragraph type'],
    description: ['skills.element.about', 'Whatever a line is, it can become something else.'],
    keywords: 'element,action,character,dialogue,heading,paragraph',
    after: 'document-basics',
    clicks: 2,
    steps: [
      {
        parts: [
          { icon: 'elements/dialogue' },
          {
            info: [
              'skills.element.1',
              'The sign beside a line shows what it is. **Press the one at your caret**, then Change element. Or press:',
            ],
          },
          { shortcut: { mod: true, key: '2' } },
        ],
        at: ['.element-icon.here'],
        done: { 'change-element': true },
      },
    ],
  },
  {
    id: 'open-different-document',
    title: ['skills.open', 'Open a different document'],
    description: ['skills.open.about', 'By the desk, or by its name.'],
    keywords: 'desk,home,scripts,switch,file',
    after: 'document-basics',
    clicks: 2,
    steps: [
      {
        parts: [
          { icon: 'phosphor/house' },
          { info: ['skills.open.1', 'All your work lies on the desk. **Press the house** to go there.'] },
        ],
        at: ['#nav-bar-home-button'],
        done: { 'switch-topic': ({ topic: [kind] }) => kind === 'desk' },
        skip: event('switch-topic', { topic: ['desk', 'back'] }),
      },
      {
        parts: [
          { icon: 'phosphor/magnifying-glass' },
          {
            info: [
              'skills.open.2',
              'You needn’t come here for it: these keys open a document by its name, from anywhere.',
            ],
          },
          { shortcut: { mod: true, key: 'k' } },
        ],
        done: { 'open-palette': true },
        skip: event('open-palette', {}),
      },
    ],
  },
  {
    id: 'customize-writing-experience',
    title: ['skills.look', 'Customize Your Writing Experience'],
    description: ['skills.look.about', 'Dark or light, larger letters, another typeface.'],
    keywords: 'theme,zoom,font,settings,dark,size',
    after: 'customizing-writing-experience',
    clicks: 4,
    steps: [
      {
        parts: [
          { icon: 'phosphor/gear-six' },
          { info: ['skills.look.1', 'How the page looks is up to you. **Open the settings.**'] },
        ],
        at: ['#nav-bar-settings-button'],
        done: { 'open-settings': true },
        skip: event('open-settings', {}),
      },
      {
        parts: [
          { icon: 'phosphor/moon' },
          { info: ['skills.look.2', 'Light, dark, or as your system has it. **Choose a theme.**'] },
        ],
        at: inSettings('themes'),
        start: [event('show-settings-page', { page: 'display-preferences' })],
        done: { 'set-user-setting': isTheme },
      },
      {
        parts: [
          { icon: 'phosphor/magnifying-glass' },
          { info: ['skills.look.3', '**Make the page larger** or smaller. Every line still ends where it did.'] },
        ],
        at: inSettings('zoom-level'),
        done: { 'set-zoom-level': true },
      },
      {
        parts: [
          { icon: 'phosphor/text-aa' },
          {
            info: [
              'skills.look.4',
              '**Choose another typeface.** Only your screen changes; what is printed stays as it is.',
            ],
          },
        ],
        at: inSettings('fonts'),
        done: { 'script-font-change': true },
      },
    ],
  },
  {
    id: 'sprint-timer-and-goals',
    title: ['skills.sprint', 'Sprint Timer and Word Count goals'],
    description: ['skills.sprint.about', 'A short run of writing, and nothing else.'],
    keywords: 'sprint,timer,pomodoro,words,goal,target',
    after: 'productivity-features',
    clicks: 2,
    steps: [
      {
        parts: [
          { icon: 'phosphor/timer' },
          {
            info: [
              'skills.sprint.1',
              'How many words, or how many minutes? **Press the clock and choose.** Then just write.',
            ],
          },
        ],
        at: ['#target-goals', '#sprint-button'],
        done: { 'start-sprint': true },
        skip: event('start-sprint', {}),
      },
      {
        parts: [
          { icon: 'phosphor/stop' },
          { info: ['skills.sprint.2', 'The clock shows what is left. To end earlier, **press it again, then Stop.**'] },
        ],
        at: ['#target-stop-button', '#sprint-button'],
        done: { 'stop-sprint': true },
        skip: event('stop-sprint'),
      },
    ],
  },
  {
    id: 'focus-mode',
    title: ['skills.focus', 'Turn on focus-mode'],
    description: ['skills.focus.about', 'The page, and nothing around it.'],
    keywords: 'focus mode,zen mode,hide UI,distraction',
    after: 'productivity-features',
    clicks: 2,
    steps: [
      {
        parts: [
          { icon: 'phosphor/arrows-in-cardinal' },
          { info: ['skills.focus.1', 'Too much around your page? **Press this**, or:'] },
          { shortcut: { mod: true, key: 'd' } },
        ],
        at: ['#focus-mode-btn'],
        done: { 'set-focus-mode': true },
        skip: event('set-focus-mode', { on: true }),
        // Any set-focus-mode event finishes this step, whether it switches on or off. Without this
        // check somebody already in focus mode would be asked to press the button, would leave the
        // mode by it, and would then be told in the next step that all is quiet.
        isSo: (subscribe) => subscribe('focus-mode?'),
      },
      {
        parts: [
          { icon: 'phosphor/arrows-out-cardinal' },
          { info: ['skills.focus.2', 'Quiet. **The same button** brings everything back.'] },
        ],
        at: ['#focus-mode-btn'],
        done: { 'set-focus-mode': true },
        skip: event('set-focus-mode', { off: true }),
      },
    ],
  },
  {
    id: 'outlining-board',
    title: ['skills.board', 'Switch to the outlining board'],
    description: ['skills.board.about', 'Your story as cards, to be moved about.'],
    keywords: 'outlining,mind-map,story building,beats,cards',
    after: 'how-to-use-blocks',
    seconds: 30,
    steps: [
      {
        parts: [
          { icon: 'phosphor/cards' },
          { info: ['skills.board.1', 'Your story also stands on a board, a card for each beat. **Open it here.**'] },
        ],
        at: ['#top-bar--show-board-btn'],
        done: { 'show-view': ({ view }) => view === 'board' },
        skip: event('show-view', { view: 'board' }),
        // Whoever is at the board already goes on to the way back. The second step has no such
        // check, because it can only follow once the board is open, and its done waits for the
        // same event with the script as the view.
        isSo: (subscribe) => subscribe('workspace-view') === 'board',
      },
      {
        parts: [
          { icon: 'phosphor/file-text' },
          {
            info: [
              'skills.board.2',
              'Drag the cards, write on them, add some. **Your text is here**, where you left it.',
            ],
          },
        ],
        at: ['#top-bar--show-script-btn'],
        done: { 'show-view': ({ view }) => view === 'script' },
        skip: event('show-view', { view: 'script' }),
      },
    ],
  },
  {
    id: 'create-notes',
    title: ['skills.notes', 'How to create Notes'],
    description: ['skills.notes.about', 'What you know about the story, beside it.'],
    keywords: 'notes,research,ideas,links',
    clicks: 3,
    steps: [
      {
        parts: [
          { icon: 'phosphor/notebook' },
          {
            info: [
              'skills.notes.1',
              'Notes belong to your work, and never to its pages. **Open Notes and press the plus.**',
            ],
          },
        ],
        at: ['#notes--add-note-btn', ...leftTab('notes')],
        done: { 'add-note': true },
      },
      {
        parts: [
          {
            info: [
              'skills.notes.2',
              'Give it a title and write. To link a word to another note, **select it and press the chain** below.',
            ],
          },
          next,
        ],
      },
    ],
  },
  {
    id: 'readme-note',
    title: ['skills.readme', 'Add a README to your document'],
    description: ['skills.readme.about', 'What everybody should read first.'],
    keywords: 'readme,notes,collaborators,welcome',
    after: 'intro-to-notes',
    clicks: 4,
    steps: [
      {
        parts: [
          { icon: 'phosphor/notebook' },
          {
            info: ['skills.readme.1', 'One note can greet whoever opens your work. **Open Notes and press the plus.**'],
          },
        ],
        at: ['#notes--add-note-btn', ...leftTab('notes')],
        done: { 'add-note': true },
      },
      {
        parts: [
          { info: ['skills.readme.2', 'Call it as below. It opens for everybody until they have closed it once.'] },
          { type: ['skills.readme.name', 'README'] },
          next,
        ],
      },
    ],
  },
  {
    id: 'save-previous-drafts',
    title: ['skills.drafts', 'Save and access previous drafts'],
    description: ['skills.drafts.about', 'Nothing that you wrote is ever gone.'],
    keywords: 'history,snapshot,version,backup,undo',
    after: 'saving-and-filing-drafts',
    clicks: 3,
    steps: [
      {
        parts: [
          { icon: 'phosphor/clock-counter-clockwise' },
          { info: ['skills.drafts.1', 'Every day’s work is kept. **Open Drafts, then Full history.**'] },
        ],
        at: ['#drafts--history-btn', ...leftTab('drafts')],
        done: { 'change-drafts-panel': ({ fullHistory }) => fullHistory === true },
        skip: event('change-drafts-panel', { fullHistory: true }),
      },
      {
        parts: [{ info: ['skills.drafts.2', 'Each row opens your text as it was then. **The arrow leads back.**'] }],
        at: ['#drafts--history-back-btn', ...leftTab('drafts')],
        done: { 'change-drafts-panel': ({ fullHistory }) => fullHistory === false },
        skip: event('change-drafts-panel', { fullHistory: false }),
      },
      {
        parts: [
          {
            info: [
              'skills.drafts.3',
              'Before a big change, press **Snapshot**: it keeps this version under a name of its own.',
            ],
          },
          next,
        ],
        at: ['#drafts--add-snapshot-btn', ...leftTab('drafts')],
      },
    ],
  },
  {
    id: 'start-tracking-changes',
    title: ['skills.changes', 'How to start tracking changes'],
    description: ['skills.changes.about', 'See what is new since today.'],
    keywords: 'track changes,revision,marks,compare',
    clicks: 3,
    steps: [
      {
        parts: [
          { icon: 'phosphor/plus-minus' },
          {
            info: [
              'skills.changes.1',
              '**Switch on Changes.** From now on, new words are marked, for everybody who writes here.',
            ],
          },
        ],
        at: ['#drafts--track-toggle'],
        done: { 'start-change-marks': true },
        // A base to compare with exists only while changes are tracked, so its presence is the
        // answer; the test is against undefined because the id itself doesn't matter. The step has
        // no skip event: somebody who passes over it gets no marks switched on, as those would
        // show for everybody who writes in the document.
        isSo: (subscribe) => subscribe('tracking-base-id') !== undefined,
      },
      {
        parts: [{ info: ['skills.changes.2', 'Write something, and look at the mark beside it.'] }, next],
      },
      {
        parts: [
          { info: ['skills.changes.3', 'This opens what else there is: colors, and the version to compare with.'] },
          next,
        ],
        at: ['#drafts--track-changes-btn'],
      },
    ],
  },
  {
    id: 'open-all-beats',
    title: ['skills.beats', 'Start by opening all beats!'],
    description: ['skills.beats.about', 'A month goes better with a plan.'],
    keywords: 'beats,board,plan,month,novel',
    clicks: 1,
    intro: [
      { icon: 'phosphor/cards' },
      {
        info: [
          'skills.beats.intro',
          'Whoever knows the next scene writes it. Look at the whole story before you begin.',
        ],
      },
      go,
    ],
    steps: [
      {
        parts: [{ info: ['skills.beats.1', 'On the board, **this button opens all cards** with their texts.'] }],
        at: ['#tfm-open-all-beats', '#top-bar--show-board-btn'],
        start: [event('show-view', { view: 'board' })],
        done: { 'toggle-ui-flag': ({ key }) => key === 'all-beats-open' },
        skip: event('toggle-ui-flag', { key: 'all-beats-open', value: true }),
        // The comparison makes a plain boolean of the flag, so one that was never set counts as
        // closed and the step is asked for. The start event shows the board first, because the
        // button for all cards belongs to it; should the board not be in view, the ring falls back
        // to the button that opens it.
        isSo: (subscribe) => subscribe('ui-flag-open?', 'all-beats-open') === true,
      },
      {
        parts: [
          {
            info: [
              'skills.beats.2',
              'A card without a text is a scene that you still have to find. Write a line on each.',
            ],
          },
          next,
        ],
      },
    ],
  },
  film('document-basics', {
    title: ['skills.basics-film', 'Understanding Document Basics'],
    description: ['skills.basics-film.about', 'A scene, and how little it takes to write it.'],
    keywords: 'scene,action,character,dialogue,enter,tab,begin',
  }),
  film('customizing-writing-experience', {
    title: ['skills.customizing-film', 'Customizing Your Writing Experience'],
    description: ['skills.customizing-film.about', 'The window as you like it, from the theme to the bars.'],
    keywords: 'theme,zoom,font,sidebar,settings,dark',
    after: 'document-basics',
  }),
  film('the-stash', {
    title: ['skills.stash-film', 'The Stash'],
    description: ['skills.stash-film.about', 'For what is good and doesn’t belong there yet.'],
    keywords: 'stash,cut,keep,darlings,delete,later',
    after: 'document-basics',
  }),
  film('productivity-features', {
    title: ['skills.productivity-film', 'Productivity Features'],
    description: ['skills.productivity-film.about', 'What helps you to begin, and to go on.'],
    keywords: 'sprint,timer,goal,focus,streak,words',
  }),
  film('how-to-use-blocks', {
    title: ['skills.blocks-film', 'How to Use Blocks'],
    description: ['skills.blocks-film.about', 'The board, from the first card to the last.'],
    keywords: 'beats,cards,board,outline,drag',
  }),
  film('blocks-and-columns', {
    title: ['skills.columns-film', 'Working With Blocks & Columns'],
    description: ['skills.columns-film.about', 'Acts beside each other, and what stands in them.'],
    keywords: 'beats,acts,columns,board,structure',
    after: 'how-to-use-blocks',
  }),
  film('writing-with-blocks', {
    title: ['skills.writing-film', 'Writing With Blocks'],
    description: ['skills.writing-film.about', 'The plan beside the page while you write.'],
    keywords: 'beats,write,plan,outline,page',
    after: 'how-to-use-blocks',
  }),
  film('moving-deleting-blocks', {
    title: ['skills.moving-film', 'Moving and Deleting Blocks & Columns'],
    description: ['skills.moving-film.about', 'Turn your story round, and nothing is lost.'],
    keywords: 'beats,drag,delete,move,undo,columns',
    after: 'how-to-use-blocks',
  }),
  film('block-inbox', {
    title: ['skills.inbox-film', 'The Block Inbox'],
    description: ['skills.inbox-film.about', 'For ideas that have no place yet.'],
    keywords: 'beats,ideas,inbox,unsorted',
    after: 'how-to-use-blocks',
  }),
  film('block-features', {
    title: ['skills.features-film', 'Block Features'],
    description: ['skills.features-film.about', 'Colors, lengths, and what else a card can say.'],
    keywords: 'beats,color,length,status,goal',
    after: 'how-to-use-blocks',
  }),
  film('connecting-blocks', {
    title: ['skills.connecting-film', 'Connecting and Disconnecting Blocks to Your Document'],
    description: ['skills.connecting-film.about', 'Which pages belong to which card.'],
    keywords: 'beats,connect,disconnect,scene,link',
    after: 'how-to-use-blocks',
  }),
  film('intro-to-notes', {
    title: ['skills.notes-film', 'Intro to Notes'],
    description: ['skills.notes-film.about', 'All that you know about your story, in one place.'],
    keywords: 'notes,research,ideas,characters',
  }),
  film('notes-with-links', {
    title: ['skills.links-film', 'Organizing Your Notes with Links'],
    description: ['skills.links-film.about', 'Notes that lead to each other.'],
    keywords: 'notes,links,backlinks,organize',
    after: 'intro-to-notes',
  }),
  film('block-notes', {
    title: ['skills.block-notes-film', 'How to Use Block Notes'],
    description: ['skills.block-notes-film.about', 'What you think of a scene, beside the scene.'],
    keywords: 'notes,beats,scene,thoughts',
    after: 'intro-to-notes',
  }),
  film('intro-to-collaboration', {
    title: ['skills.collaboration-film', 'Intro to Collaboration'],
    description: ['skills.collaboration-film.about', 'Two people, one page.'],
    keywords: 'share,together,invite,colleague',
  }),
  film('intro-to-comments', {
    title: ['skills.comments-film', 'Intro to Comments'],
    description: ['skills.comments-film.about', 'Say it beside the line that you mean.'],
    keywords: 'comments,feedback,answer,resolve',
  }),
  film('tagging-sorting-comments', {
    title: ['skills.tagging-film', 'Tagging & Sorting Comments'],
    description: ['skills.tagging-film.about', 'Find what is still to be done among a hundred.'],
    keywords: 'comments,tags,filter,sort',
    after: 'intro-to-comments',
  }),
  film('working-with-comments', {
    title: ['skills.working-film', 'Working with Comments'],
    description: ['skills.working-film.about', 'Go through them one by one, until none is left.'],
    keywords: 'comments,resolve,next,notes',
    after: 'intro-to-comments',
  }),
  film('adding-removing-collaborators', {
    title: ['skills.people-film', 'Adding and Removing Collaborators'],
    description: ['skills.people-film.about', 'Who may read, who may write, and until when.'],
    keywords: 'share,invite,role,remove,link,rights',
    after: 'intro-to-collaboration',
  }),
  film('seeing-collaborators', {
    title: ['skills.seeing-film', 'Seeing Collaborators and Their Contributions'],
    description: ['skills.seeing-film.about', 'Where the others are, and what they wrote.'],
    keywords: 'author,colors,cursor,caret,who',
    after: 'intro-to-collaboration',
  }),
  shownIn('private-drafts', 'private-drafts-collaboration', { ...privateDrafts, after: 'intro-to-collaboration' }),
  film('intro-to-branch-merge', {
    title: ['skills.branch-film', 'Intro to Branch & Merge'],
    description: ['skills.branch-film.about', 'A copy to try things in, and the way back.'],
    keywords: 'branch,merge,copy,draft',
  }),
  film('sharing-drafts', {
    title: ['skills.sharing-film', 'How to Create Sharing Drafts'],
    description: ['skills.sharing-film.about', 'Give others a copy, and decide about each of their changes.'],
    keywords: 'share,copy,branch,merge,review,changes',
    after: 'intro-to-branch-merge',
  }),
  shownIn('private-drafts', 'private-drafts-branch', { ...privateDrafts, after: 'intro-to-branch-merge' }),
  film('saving-and-filing-drafts', {
    title: ['skills.saving-film', 'Saving Your Document and Filing Drafts'],
    description: ['skills.saving-film.about', 'It saves itself. When you keep a version, give it a name.'],
    keywords: 'save,snapshot,version,backup,revision',
  }),
  film('track-changes', {
    title: ['skills.track-film', 'How to Track Changes'],
    description: ['skills.track-film.about', 'What is new since the last version, on every page.'],
    keywords: 'track changes,revision,marks,stars,colors',
    after: 'saving-and-filing-drafts',
  }),
  film('old-drafts-revert', {
    title: ['skills.revert-film', 'Working With Old Drafts & Revert Mode'],
    description: ['skills.revert-film.about', 'Look at what it was, and take back what was better.'],
    keywords: 'history,revert,old,restore,version',
    after: 'saving-and-filing-drafts',
  }),
  film('beats-video-1', {
    title: ['skills.beats-film-1', 'Video 1: Finish the Story By Adding Beats'],
    keywords: 'beats,story,plan,month',
    after: 'open-all-beats',
  }),
  film('beats-video-2', {
    title: ['skills.beats-film-2', 'Video 2: Write the Script With Beats As Your Guide'],
    description: ['skills.beats-film-2.about', 'From a card to a scene, every day.'],
    isOpen: true,
    keywords: 'beats,write,guide,month',
    after: 'open-all-beats',
  }),
]

/**
 * Built once, when the module loads. The cast promises an entry for each SkillId, but the compiler
 * can't check that: an id added to the type without an entry in the list gives undefined here,
 * although the type says Skill. Add both together.
 */
export const skillById = Object.fromEntries(all.map((skill) => [skill.id, skill])) as Readonly<Record<SkillId, Skill>>

/**
 * Refers to its skills by id and holds none of their data, so titles and lengths are changed in
 * one place, in the list above, and are the same wherever a skill is shown.
 */
export interface Category {
  /**
   * A plain string, unlike the ids of skills, so a misspelt one isn't caught by the compiler where
   * it is used.
   */
  id: string
  /**
   * Its key shares one set of names with the skills. Notes and Drafts are therefore keyed
   * skills.category-notes and skills.category-drafts, since skills.notes and skills.drafts already
   * belong to lessons; the same key with another English text would mix up the two translations.
   */
  title: Text
  icon: IconId
  color: ColorName
  /**
   * Lessons and films stand mixed, in an order set by hand. The compiler refuses an id that
   * doesn't exist but doesn't notice one that is left out, so a new skill has to be entered here
   * as well as in the list. The lesson about the README is in both Notes and Collaboration, so
   * adding up the lengths of these lists counts it twice.
   */
  skills: readonly SkillId[]
  /** About the month in which people write a screenplay, and called like that. */
  isMonth?: true
}

/** A skill may stand in two of them. */
export const categories: readonly Category[] = [
  {
    id: 'basics',
    title: ['skills.basics', 'Basics'],
    icon: 'phosphor/graduation-cap',
    color: 'blue',
    skills: [
      'learn-how-to-learn',
      'one-shortcut',
      'document-basics',
      'customizing-writing-experience',
      'changing-paragraph-type',
      'the-stash',
      'open-different-document',
      'customize-writing-experience',
    ],
  },
  {
    id: 'productivity',
    title: ['skills.productivity', 'Productivity'],
    icon: 'phosphor/timer',
    color: 'orange',
    skills: ['productivity-features', 'sprint-timer-and-goals', 'focus-mode'],
  },
  {
    id: 'blocks',
    title: ['skills.blocks', 'Beats'],
    icon: 'phosphor/cards',
    color: 'violet',
    skills: [
      'how-to-use-blocks',
      'outlining-board',
      'blocks-and-columns',
      'writing-with-blocks',
      'moving-deleting-blocks',
      'block-inbox',
      'block-features',
      'connecting-blocks',
    ],
  },
  {
    id: 'notes',
    title: ['skills.category-notes', 'Notes'],
    icon: 'phosphor/notebook',
    color: 'yellow',
    skills: ['readme-note', 'intro-to-notes', 'create-notes', 'notes-with-links', 'block-notes'],
  },
  {
    id: 'collaboration',
    title: ['skills.collaboration', 'Collaboration'],
    icon: 'phosphor/users',
    color: 'pink',
    skills: [
      'readme-note',
      'intro-to-collaboration',
      'intro-to-comments',
      'tagging-sorting-comments',
      'working-with-comments',
      'adding-removing-collaborators',
      'seeing-collaborators',
      'private-drafts-collaboration',
    ],
  },
  {
    id: 'drafts',
    title: ['skills.category-drafts', 'Drafts'],
    icon: 'phosphor/git-branch',
    color: 'green',
    skills: [
      'intro-to-branch-merge',
      'sharing-drafts',
      'private-drafts-branch',
      'saving-and-filing-drafts',
      'save-previous-drafts',
      'track-changes',
      'start-tracking-changes',
      'old-drafts-revert',
    ],
  },
  {
    id: 'campaign',
    title: ['skills.campaign', 'Writing month'],
    icon: 'phosphor/calendar-check',
    color: 'teal',
    skills: ['open-all-beats', 'beats-video-1', 'beats-video-2'],
    isMonth: true,
  },
]
