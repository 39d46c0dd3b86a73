import { action } from '../../call.ts'

/** Kept on the phone and read by nothing; holds no secret. */
export const appConfig = action({ access: 'none', run: () => ({}) })
