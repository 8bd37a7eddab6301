import { h, type Component, type SetupContext } from 'vue'
import { latePart, partIsThere } from '@/core/late-part'
import {
  findOffer,
  type OfferAnswer,
  type OfferLoader,
  type OfferName,
  type OfferProps,
} from '@/core/modules/offers'
import { openWindow } from '@/ui/windows/open-window'

const parts = new WeakMap<OfferLoader, Component>()

function partOf(load: OfferLoader): Component {
  const loadedPart = parts.get(load)
  if (loadedPart) return loadedPart
  const part = latePart(async () => (await load()).default)
  parts.set(load, part)
  return part
}

/**
 * `<OfferedPart name="messenger-button" :user-id="5" />`: a part of another module, with its props.
 * Shows nothing while that module isn't built or is closed.
 */
export function OfferedPart<Name extends OfferName>(
  { name }: { name: Name } & OfferProps<Name>,
  { attrs, slots }: Pick<SetupContext, 'attrs' | 'slots'>,
) {
  const load = findOffer(name)
  return load ? h(partOf(load), attrs, slots) : null
}
OfferedPart.props = ['name']
OfferedPart.inheritAttrs = false

/** Asks for a part's code before it is shown, so that it is drawn with what is around it. */
export async function offeredIsThere(name: OfferName): Promise<void> {
  const load = findOffer(name)
  if (load) await partIsThere(partOf(load))
}

/** Opens another module's window and waits for its answer; nothing when it isn't offered. */
export async function openOffered<Name extends OfferName>(
  name: Name,
  props: OfferProps<Name>,
): Promise<OfferAnswer<Name> | undefined> {
  const load = findOffer(name)
  return load && openWindow<OfferAnswer<Name>>(load, { ...props })
}
