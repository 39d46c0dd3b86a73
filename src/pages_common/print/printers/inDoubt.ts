/** Nobody knows whether the printer has got it: whoever prints once more should look first. */
export class InDoubt extends Error {}
