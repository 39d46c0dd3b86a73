/** Adds one field of all rows up; tenths of a cent stay exact. */
export const totalOf = <Row>(rows: readonly Row[], value: (row: Row) => number): number =>
  rows.reduce((all, row) => all + Math.round(value(row) * 10), 0) / 10
