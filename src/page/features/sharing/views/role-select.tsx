/*
 * Gives roles their translated names and offers a select with three of them, reporting a choice to
 * whoever placed it.
 */
import type { Role } from '#domain/roles'
import { type Translate, view } from '#page/core'
import { UiSelect } from '#page/kit'

/**
 * Whatever isn't one of the five roles, undefined included, becomes a question mark, so the result
 * is never empty.
 */
export function roleLabel(role: Role | undefined, translate: Translate): string {
  if (role === 'owner') return translate('role.owner', 'Owner')
  if (role === 'admin') return translate('role.admin', 'Admin')
  if (role === 'author') return translate('role.author', 'Can edit')
  if (role === 'comment') return translate('role.comment', 'Can comment')
  return role === 'readonly' ? translate('role.readonly', 'Read only') : '?'
}

/**
 * With the label "Email addresses" the select is announced as "Role: Email addresses", without one
 * as "Role".
 */
interface RoleSelectProps {
  value: Role
  /** Whose, where several stand in one place. */
  label?: string
  size?: 'sm' | 'default'
  look?: 'bare' | 'field'
  /**
   * Called only with a role: an empty choice is dropped before it gets here.
   */
  onChange: (role: Role) => void
}

/** What a collaborator may do; ownership is never given away here. */
export const RoleSelect = view<RoleSelectProps>(
  'sharing/role-select',
  ({ value, label, size = 'sm', look = 'bare', onChange }, { translate }) => (
    <UiSelect<Role>
      look={look}
      size={size}
      align="end"
      aria-label={[translate('role.select', 'Role'), label].filter(Boolean).join(': ')}
      value={value}
      onChange={(role) => role && onChange(role)}
      options={(['admin', 'author', 'readonly'] as const).map((role) => ({
        value: role,
        label: roleLabel(role, translate),
        description: role === 'admin' ? translate('role.admin-hint', 'Can edit and invite collaborators') : undefined,
      }))}
    />
  ),
)
