/** The reply of a paged list: its rows and how many there are in all. */
export class Page {
  constructor(
    readonly rows: unknown[],
    readonly total: number,
  ) {}
}

export const page = (rows: unknown[], total: number): Page => new Page(rows, total)
