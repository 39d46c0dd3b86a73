/** Adds one field of all rows up; tenths of a cent stay exact. */
export const totalOf = <Row>(rows: readonly Row[], value: (row: Row) => number): number =>
  rows.reduce((all, row) => all + Math.round(value(row) * 10), 0) / 10

/** The same of what not every member may know: nothing for him, also where there are no rows. */
export const knownTotal = <Row>(
  mayKnow: boolean,
  rows: readonly Row[],
  value: (row: Row) => number | undefined,
): number | undefined =>
  mayKnow && rows.every((row) => value(row) !== undefined) ? totalOf(rows, (row) => value(row)!) : undefined
