/** The shape of a place on a map, 32 wide and 40 high; its point stands on the place. */
export const PIN =
  'M16 0C7.2 0 0 7 0 15.6 0 27.3 16 40 16 40s16-12.7 16-24.4C32 7 24.8 0 16 0zm0 21.5a6 6 0 1 1 0-12 6 6 0 0 1 0 12z'
