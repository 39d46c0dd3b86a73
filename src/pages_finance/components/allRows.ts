interface Pages<Query, Row> {
  (query: Query & { viewMode: 'settle'; pageNo: number; pageSize: number }): Promise<{ data: { data: Row[] } }>
}

const PAGE = 100
/** What figures count, whoever wrote it down: a list read to its end, or until there are as many as are wanted. */
export async function allRows<Query, Row>(list: Pages<Query, Row>, query: Query, most = Infinity): Promise<Row[]> {
  const found: Row[] = []
  for (let pageNo = 1; found.length < most; pageNo++) {
    const { data } = await list({ ...query, viewMode: 'settle', pageNo, pageSize: PAGE })
    found.push(...data.data)
    if (data.data.length < PAGE) break
  }
  return found
}
