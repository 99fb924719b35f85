import { HexColorPicker } from 'react-colorful'
import { cn } from '../class-names'
import { ColorSwatch } from './dot'
import { swatch } from './palette'

interface UiColorPickerProps {
  /** '#rrggbb'. */
  color: string
  onChange: (color: string) => void
  presets?: readonly string[]
}

/** Any colour at all. */
export const UiColorPicker = ({ color, onChange, presets = [] }: UiColorPickerProps) => (
  <div className="tw:flex tw:w-54 tw:flex-col tw:gap-2 tw:p-2">
    <HexColorPicker color={color} onChange={onChange} style={{ width: '100%', height: 160 }} />
    {presets.length > 0 && (
      <div className="tw:flex tw:flex-wrap tw:gap-1">
        {presets.map((preset) => (
          <button
            key={preset}
            type="button"
            aria-label={preset}
            className={cn(swatch, preset === color && 'tw:inset-ring-2 tw:inset-ring-foreground')}
            onClick={() => onChange(preset)}
          >
            <ColorSwatch color={preset} size={16} />
          </button>
        ))}
      </div>
    )}
  </div>
)
