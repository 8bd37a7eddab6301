import { h, type Component, type SetupContext } from 'vue'
import { lazyComponent, preloadComponent } from '@/core/lazy-component'
import {
  findSharedComponent,
  type SharedWindowAnswer,
  type ComponentLoader,
  type SharedComponentName,
  type SharedComponentProps,
} from '@/core/modules/shared-components'
import { openWindow } from '@/ui/windows/open-window'

const components = new WeakMap<ComponentLoader, Component>()

function componentOf(load: ComponentLoader): Component {
  const loaded = components.get(load)
  if (loaded) return loaded
  const part = lazyComponent(async () => (await load()).default)
  components.set(load, part)
  return part
}

/**
 * `<SharedComponent name="messenger-button" :user-id="5" />` shows a component of another module with its props,
 * or nothing while that module is closed or missing.
 */
export function SharedComponent<Name extends SharedComponentName>(
  { name }: { name: Name } & SharedComponentProps<Name>,
  { attrs, slots }: Pick<SetupContext, 'attrs' | 'slots'>,
) {
  const load = findSharedComponent(name)
  return load ? h(componentOf(load), attrs, slots) : null
}
SharedComponent.props = ['name']
SharedComponent.inheritAttrs = false

/** Loads a component's code before it is shown, so that it is drawn together with the page. */
export async function preloadSharedComponent(name: SharedComponentName): Promise<void> {
  const load = findSharedComponent(name)
  if (load) await preloadComponent(componentOf(load))
}

/** Opens another module's window and returns its answer; undefined if the window isn't available. */
export async function openSharedWindow<Name extends SharedComponentName>(
  name: Name,
  props: SharedComponentProps<Name>,
): Promise<SharedWindowAnswer<Name> | undefined> {
  const load = findSharedComponent(name)
  return load && openWindow<SharedWindowAnswer<Name>>(load, { ...props })
}
