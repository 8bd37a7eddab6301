/** A finger taps; a mouse may also rest on things. Nothing changes that while the app runs. */
export const isTouch = matchMedia('(pointer: coarse)').matches
