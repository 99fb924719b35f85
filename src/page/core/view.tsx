import { useSignals } from '@preact/signals-react/runtime'
import {
  Component,
  createContext,
  type ErrorInfo,
  type FunctionComponent,
  type MouseEvent,
  memo,
  type ReactNode,
  useContext,
} from 'react'
import type { Edition } from '#domain/document/types'
import type { System } from './system'
import {
  type AppEvent,
  type Dispatch,
  type Environment,
  event,
  type Subscribe,
  type Topic,
  type Translate,
} from './types'

/** What every view gets beside its properties. It never changes while the page lives; what it reads does. */
export interface ViewContext {
  /** The value of a subscription; the view draws again when it changes. Works in loops, conditions and helpers. */
  subscribe: Subscribe
  dispatch: Dispatch
  translate: Translate
  system: System
  appId: Edition
  env: Environment
}

const Context = createContext<ViewContext | undefined>(undefined)

export const ViewContextProvider = Context.Provider

export const viewContextOf = (system: System): ViewContext => ({
  subscribe: system.subscribe,
  dispatch: system.dispatch,
  translate: (...text) => system.translate(...text),
  system,
  appId: system.db.appId,
  env: system.db.env,
})

/** For hooks; views get it as their second argument. */
export function useViewContext(): ViewContext {
  const context = useContext(Context)
  if (!context) throw new Error('A view stands outside the page')
  return context
}

/**
 * Declares a view. What it reads through `subscribe` while it renders is tracked, and it renders again when one of
 * these values or its own properties change. The name begins with the feature or the floor that the view stands in,
 * `desk/row`, and shows in the developer tools and in error reports.
 */
export function view<P extends object = object>(
  name: string,
  render: (props: P, context: ViewContext) => ReactNode,
): FunctionComponent<P> {
  function View(props: P) {
    const tracking = useSignals(1)
    try {
      return render(props, useViewContext())
    } finally {
      tracking.f()
    }
  }
  View.displayName = name
  return memo(View) as unknown as FunctionComponent<P>
}

/** Click handlers that dispatch; with Shift held the target opens in a new window. */
export function useClickActions() {
  const { dispatch } = useViewContext()
  return {
    navigateOnClick:
      (topic: Topic, params: object = {}) =>
      (mouseEvent: MouseEvent) =>
        dispatch(event('switch-topic', { ...params, topic, newWindow: mouseEvent.shiftKey })),
    dispatchOnClick:
      ([name, params]: AppEvent) =>
      (mouseEvent: MouseEvent) => {
        mouseEvent.stopPropagation()
        mouseEvent.preventDefault()
        dispatch(event(name, mouseEvent.shiftKey ? { ...params, newWindow: true } : (params ?? {})))
      },
  }
}

interface BoundaryProps {
  children: ReactNode
  fallback: (retry: () => void) => ReactNode
}

/** Draws its fallback when something below it can't be drawn, and reports why. */
export class ViewErrorBoundary extends Component<BoundaryProps, { failed: boolean }> {
  static override contextType = Context
  override state = { failed: false }

  static getDerivedStateFromError() {
    return { failed: true }
  }

  override componentDidCatch(error: Error, info: ErrorInfo) {
    const context = this.context as ViewContext | undefined
    context?.dispatch(
      event('report-error', { kind: 'View error', error, data: { componentStack: info.componentStack } }),
    )
  }

  override render() {
    return this.state.failed ? this.props.fallback(() => this.setState({ failed: false })) : this.props.children
  }
}
