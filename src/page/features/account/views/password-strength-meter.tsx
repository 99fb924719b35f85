import { view } from '#page/core'
import { cn } from '#page/kit'
import { passwordStrength } from '../password-strength'

interface MeterProps {
  id: string
  password: string
  /** What others know of the writer, and guess first. */
  known?: string
}

const colors = ['tw:bg-destructive', 'tw:bg-warn', 'tw:bg-warn', 'tw:bg-success', 'tw:bg-success']

/** Says how good a password is. It warns and never forbids. */
export const PasswordStrengthMeter = view<MeterProps>('account/password-strength-meter', (props, context) => {
  const { id, password, known = '' } = props
  const { translate } = context
  const score = passwordStrength(password, [known])
  const labels = [
    translate('strength.0', 'Very weak'),
    translate('strength.1', 'Weak'),
    translate('strength.2', 'Fair'),
    translate('strength.3', 'Strong'),
    translate('strength.4', 'Very strong'),
  ]
  return (
    <div
      id={id}
      role="status"
      data-slot="password-strength"
      className="tw:flex tw:h-4 tw:items-center tw:gap-3 tw:text-xs"
    >
      {password && (
        <>
          <span className="tw:h-1 tw:flex-1 tw:bg-ui-off">
            <span className={cn('tw:block tw:h-full', colors[score])} style={{ width: `${20 * (score + 1)}%` }} />
          </span>
          <span className="tw:text-faint-foreground">
            {translate('strength.title', 'Password strength')}: {labels[score]}
          </span>
        </>
      )}
    </div>
  )
})
