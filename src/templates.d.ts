import type { JSX, ScrollDetail } from '@ionic/core'
import type { FunctionalComponent, HTMLAttributes } from 'vue'

/** An element of the framework with the attributes of it that the app sets. */
type Framework<Element extends keyof JSX.IntrinsicElements, Events = unknown> = FunctionalComponent<
  Omit<JSX.IntrinsicElements[Element], keyof HTMLAttributes | 'ref' | 'key'> &
    HTMLAttributes &
    Events & { ref?: unknown; slot?: string }
>

/** Types that the type check lacks for templates. */
declare module 'vue' {
  /** Every component passes these on to its root element. */
  interface ComponentCustomProps {
    onClick?: (event: MouseEvent) => unknown
    /** The place inside a web component. */
    slot?: string
  }

  interface HTMLAttributes {
    popover?: 'auto' | 'manual'
  }

  interface GlobalComponents {
    'ion-app': Framework<'ion-app'>
    'ion-content': Framework<
      'ion-content',
      { onIonScroll?: (event: CustomEvent<ScrollDetail>) => unknown }
    >
    'ion-menu': Framework<'ion-menu'>
    'ion-refresher': Framework<'ion-refresher'>
    'ion-refresher-content': Framework<'ion-refresher-content'>
    'ion-ripple-effect': Framework<'ion-ripple-effect'>
    /** Screen readers read its name, unless the text beside it says the same. */
    'ion-spinner': Framework<'ion-spinner', { 'aria-label': string } | { 'aria-hidden': 'true' }>
    'ion-split-pane': Framework<'ion-split-pane'>
  }
}
