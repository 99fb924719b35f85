/*
 * Shows the palette in three ways: role tokens as CSS variables, ramps through `colorValue` for
 * each shade, and pickable colours through the classes of `colorClasses`. The names in the arrays
 * are the only input; each goes straight into a lookup or a variable name.
 */
import { colorClasses, colorLabel, colorValue } from '#page/kit'
import { Sample, Section } from '../frame'

const ramps = [
  'red',
  'pink',
  'grape',
  'violet',
  'indigo',
  'blue',
  'cyan',
  'teal',
  'green',
  'lime',
  'yellow',
  'orange',
  'gray',
  'primary',
]
const papers = ['white', 'blue', 'pink', 'yellow', 'green', 'goldenrod', 'buff', 'salmon', 'cherry']
/**
 * Nine shades for the nine columns after the name in the grid below. Another one here needs
 * `repeat(9,1fr)` to grow as well, or the rows wrap.
 */
const shades = [10, 20, 30, 40, 50, 60, 70, 80, 90]

/**
 * Each name is put into `var(--…)` as it stands, so `page` is painted with `--page`.
 */
const roles = {
  Surfaces: ['container', 'page', 'popover'],
  Text: ['foreground', 'muted-foreground', 'faint-foreground', 'icon'],
  Lines: ['border', 'dark-ui-off', 'input'],
  Accent: ['primary', 'primary-text', 'primary-wash', 'mark', 'ring', 'selection'],
  States: ['destructive', 'warn', 'success', 'info', 'new'],
}

export const Colors = () => (
  <Section title="Colours">
    {Object.entries(roles).map(([name, tokens]) => (
      <Sample key={name} name={name}>
        {tokens.map((token) => (
          <span key={token} className="tw:flex tw:items-center tw:gap-1.5 tw:pr-2 tw:text-xs">
            <span
              className="tw:size-6 tw:rounded-md tw:inset-ring tw:inset-ring-border"
              style={{ background: `var(--${token})` }}
            />
            {token}
          </span>
        ))}
      </Sample>
    ))}
    <Sample name="Ramps" wide>
      <div className="tw:grid tw:w-full tw:gap-0.5">
        {ramps.map((ramp) => (
          <div key={ramp} className="tw:grid tw:grid-cols-[64px_repeat(9,1fr)] tw:items-center tw:gap-0.5 tw:text-xs">
            {ramp}
            {shades.map((shade) => (
              <span key={shade} className="tw:h-5 tw:rounded-sm" style={{ background: colorValue(ramp, shade) }} />
            ))}
          </div>
        ))}
      </div>
    </Sample>
    <Sample name="Picked colours, as a wash, words and an edge" wide>
      {[...ramps, ...papers].map((color, index) => {
        // Blue, pink, yellow and green are in both lists, so the 23 chips are keyed by index and
        // not by name.
        const { background, text, border } = colorClasses(color)
        return (
          <span key={index} className={`tw:rounded-sm tw:border tw:px-1.5 ${background} ${text} ${border}`}>
            {colorLabel(color)}
          </span>
        )
      })}
    </Sample>
  </Section>
)
