import { valueAt } from '#domain/paths'
import { anyPlace, at, dissoc, set } from '../places'
import { defineEvents, defineSubscriptions } from '../registries'
import type { AppDb, Forms } from '../types'
import { toggled } from './values'

type FieldParams = {
  [F in keyof Forms]: {
    [P in keyof Forms[F]]: {
      form: F
      field: P | readonly [P, ...string[]]
      value?: Forms[F][P] | unknown
      sensitive?: boolean
    }
  }[keyof Forms[F]]
}[keyof Forms]

type FillParams = { [F in keyof Forms]: { form: F; values: Partial<Forms[F]> & { open?: boolean } } }[keyof Forms]

declare module '../types' {
  /** Several fields that belong together: form → its fields and their types. */
  interface Forms {}
  interface UiState {
    forms?: Readonly<Record<string, Readonly<Record<string, unknown>>>>
  }
  interface Subscriptions {
    'form-state': (form: keyof Forms) => Record<string, unknown> | undefined
    'form-field': (form: keyof Forms, field: string | readonly string[]) => unknown
  }
  interface Events {
    'set-form-field': FieldParams
    /** Replaces all fields; `open: true` among them shows the form's dialog. */
    'fill-form': FillParams
    'toggle-form-set-item': { form: keyof Forms; field: string; item: string }
    /** Also closes its dialog. */
    'clear-form': { form: keyof Forms }
  }
}

const fieldPath = (form: string, field: unknown) => anyPlace(['ui', 'forms', form, ...[field].flat().map(String)])

export const formState = <F extends keyof Forms>(db: AppDb, form: F) =>
  (db.ui.forms?.[form as string] ?? {}) as Partial<Forms[F]> & { open?: boolean }

export const events = defineEvents({
  'set-form-field': (_context, params) => {
    const { form, field, value } = params as { form: string; field: unknown; value?: unknown }
    return { dbUpdates: [set(fieldPath(form, field), value)] }
  },
  'fill-form': (_context, params) => {
    const { form, values } = params as { form: string; values: Record<string, unknown> }
    return { dbUpdates: [set(['ui', 'forms', form], values)] }
  },
  'toggle-form-set-item': ({ db }, { form, field, item }) => {
    const path = fieldPath(form, field)
    return { dbUpdates: [set(path, toggled(valueAt(db, path) as Set<unknown> | undefined, item))] }
  },
  'clear-form': (_context, { form }) => ({ dbUpdates: [dissoc(['ui', 'forms'], form)] }),
})

export const subscriptions = defineSubscriptions({
  'form-state': (form) => at('ui', 'forms', form),
  'form-field': (form, field) => fieldPath(form, field),
})
