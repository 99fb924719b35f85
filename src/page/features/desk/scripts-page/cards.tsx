/*
 * Lays script cards out in a grid: from the md width on, two columns for fewer than three scripts,
 * otherwise three.
 */
import type { Script } from '#protocol'
import { ScriptCard } from './card'

export const ScriptCards = ({ scripts }: { scripts: readonly Script[] }) => (
  <ul className={`tw:grid tw:gap-6 tw:pt-3 ${scripts.length < 3 ? 'tw:md:grid-cols-2' : 'tw:md:grid-cols-3'}`}>
    {scripts.map((script) => (
      <ScriptCard key={script.id} script={script} />
    ))}
  </ul>
)
