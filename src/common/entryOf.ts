/**
 * What a table holds under a name from outside. `table[name]` would also find what every object has by itself, such as
 * "toString", and that would end in a query, an address or a call.
 */
export const entryOf = <T>(table: Readonly<Record<string, T>>, name: string): T | undefined =>
  Object.hasOwn(table, name) ? table[name] : undefined
