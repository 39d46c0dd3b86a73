/**
 * What nobody has caught. A refused or cancelled operation fails with a plain record, and the user has been told of it:
 * only what was thrown as an error is a fault of the app.
 */
export function reportUncaught(error: unknown, ...where: unknown[]): void {
  if (error instanceof Error) console.error(...where, error)
  else console.info(...where, error)
}
