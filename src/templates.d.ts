import 'vue'

/** What the type check doesn't know of templates. */
declare module 'vue' {
  /** Every component hands these on to its root, whatever that is. */
  interface ComponentCustomProps {
    onClick?: (event: MouseEvent) => unknown
    /** The place inside a web component. */
    slot?: string
  }

  interface HTMLAttributes {
    popover?: 'auto' | 'manual'
  }
}
