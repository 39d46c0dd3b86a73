export class Refusal extends Error {
  constructor(
    message: string,
    readonly code: string,
    /** What the phone can do something about: the documents that stand in the way. */
    readonly data?: object,
  ) {
    super(message)
  }
}

/** The one way to say no. The text is for the user. */
export function refuse(text: string, code = 'refused', data?: object): never {
  throw new Refusal(text, code, data)
}
