export function logToConsole(...values: unknown[]): void {
  // oxlint-disable-next-line no-console -- this is what the page offers
  console.info(...values)
}
