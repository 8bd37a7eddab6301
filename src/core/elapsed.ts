/** How long ago a moment was, in milliseconds. Once a clock was set back nobody knows: it counts as long ago. */
export const elapsedSince = (moment: number) => Math.abs(Date.now() - moment)
