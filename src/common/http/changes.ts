let writes = 0

/** Something was saved: lists that were loaded before may lack it. */
export const countWrite = (): void => void writes++

/** Lets a picker load its list again when it is next opened after a change, wherever that was made. */
export function freshList() {
  let loadedAt = -1
  return {
    isStale: (): boolean => loadedAt !== writes,
    /** Call it before the request; the answer then says that the list is as new as that. */
    loading(): () => void {
      const asked = writes
      return () => void (loadedAt = asked)
    },
    expire: (): void => void (loadedAt = -1),
  }
}
