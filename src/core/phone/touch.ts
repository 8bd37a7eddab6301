/** The main input is a finger, not a mouse. */
export const isTouch = matchMedia('(pointer: coarse)').matches
