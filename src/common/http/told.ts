const told = new WeakSet<object>()

export const markTold = (failure: object): unknown => told.add(failure)

/**
 * The reply, or nothing when the user has been told already why there is none. Every other failure is a fault of the
 * app, which must not pass for a refusal: it goes on.
 */
export const toldByRequestLayer = <T>(reply: Promise<T>): Promise<T | undefined> =>
  reply.catch((failure: object): undefined => {
    if (!told.has(failure)) throw failure
  })
