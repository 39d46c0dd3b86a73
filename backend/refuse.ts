export class Refusal extends Error {
  constructor(
    message: string,
    readonly code: string,
  ) {
    super(message)
  }
}

/** The one way to say no. The text is for the user. */
export function refuse(text: string, code = 'refused'): never {
  throw new Refusal(text, code)
}
