/*
 * Draws a grid of every icon id gathered from the drawings and the two icon lists, each with its
 * id as tooltip and label.
 */
import { type IconId, UiIcon, UiTooltip } from '#page/kit'
import drawings from '../../icon/drawings.json'
import { lucideIcons } from '../../icon/lucide'
import { phosphorIcons } from '../../icon/phosphor'
import { Section } from '../frame'

/**
 * Names from the 'ui' set stay bare, while all others get their set as a prefix, as in
 * 'phosphor/check'. The cast skips type checking, and the ids serve as React keys, so they must
 * not repeat.
 */
const ids = [
  ...Object.entries(drawings).flatMap(([set, drawn]) =>
    Object.keys(drawn).map((name) => (set === 'ui' ? name : `${set}/${name}`)),
  ),
  ...lucideIcons.map((name) => `lucide/${name}`),
  ...phosphorIcons.map((name) => `phosphor/${name}`),
] as IconId[]

export const Icons = () => (
  <Section title="Icons">
    <div className="tw:grid tw:w-full tw:grid-cols-[repeat(auto-fill,minmax(40px,1fr))] tw:text-icon">
      {ids.map((id) => (
        <UiTooltip key={id} label={id}>
          <span className="tw:grid tw:h-10 tw:place-items-center tw:rounded-md tw:hover:bg-light-ui-off">
            <UiIcon icon={id} size={20} label={id} />
          </span>
        </UiTooltip>
      ))}
    </div>
  </Section>
)
