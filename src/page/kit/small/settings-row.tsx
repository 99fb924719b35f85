import { type ReactNode, useId } from 'react'
import { type AppEvent, type Setting, saveSetting, view } from '#page/core'
import { cn } from '../class-names'
import { UiSwitch, type UiSwitchProps } from '../toggles/switch'

interface SettingsRowProps {
  id?: string
  label: ReactNode
  description?: ReactNode
  /** What chooses, flush right. */
  children?: ReactNode
  /** Of the control that the label names. */
  htmlFor?: string
  /** Names a control that has no id, by `aria-labelledby`. */
  labelId?: string
  className?: string
}

/** A setting in a line: its name at the left, the choice at the right. On a phone what is wide stands below its name. */
export const SettingsRow = ({ id, label, description, children, htmlFor, labelId, className }: SettingsRowProps) => (
  <div
    id={id}
    data-slot="settings-row"
    className={cn(
      'tw:flex tw:min-h-10 tw:items-center tw:justify-between tw:gap-4 tw:py-1 tw:phone:flex-wrap tw:phone:gap-y-1',
      className,
    )}
  >
    <div className="tw:min-w-0 tw:phone:min-w-min tw:phone:flex-1">
      <label id={labelId} htmlFor={htmlFor} className="tw:block tw:font-medium">
        {label}
      </label>
      {description && (
        <p className="tw:text-xs tw:text-faint-foreground tw:text-pretty tw:phone:min-w-28">{description}</p>
      )}
    </div>
    <div className="tw:flex tw:shrink-0 tw:items-center tw:gap-2 tw:phone:ml-auto tw:phone:max-w-full tw:phone:flex-wrap tw:phone:justify-end">
      {children}
    </div>
  </div>
)

interface RowProps {
  label: string
  description?: string
}

type SwitchRowProps = RowProps & Pick<UiSwitchProps, 'id' | 'checked' | 'disabled' | 'onChange'>

/** A line for what is on or off. */
export function SwitchRow({ label, description, id: givenId, ...control }: SwitchRowProps) {
  const ownId = useId()
  const id = givenId ?? ownId
  return (
    <SettingsRow label={label} description={description} htmlFor={id}>
      <UiSwitch id={id} {...control} />
    </SettingsRow>
  )
}

interface SettingSwitchProps extends RowProps {
  setting: Setting<boolean | undefined>
  /** On as long as nobody has chosen. */
  usuallyOn?: boolean
  /** The setting says that something is off. */
  inverse?: boolean
  /** Follows the change. */
  then?: AppEvent
}

/** The same for a setting of the account. */
export const SettingSwitch = view<SettingSwitchProps>('kit/setting-switch', (props, { subscribe, dispatch }) => {
  const { setting, usuallyOn = false, inverse = false, then, ...row } = props
  return (
    <SwitchRow
      {...row}
      checked={(subscribe('user-setting', setting) ?? usuallyOn) !== inverse}
      onChange={(checked) => {
        dispatch(saveSetting(setting, checked !== inverse))
        if (then) dispatch(then)
      }}
    />
  )
})
