import { SESSION_KEYS } from '@/common/sessionKeys'
import { storage } from '@/host'

const now = () => [storage.get<{ _id?: string } | ''>(SESSION_KEYS.user), storage.get(SESSION_KEYS.company)] as const

/**
 * Remembers whose session a request was sent in. An answer that comes after a logout or a company switch must not
 * fill the caches of the next one.
 */
export function sameSession(): () => boolean {
  const [user, company] = now()
  const userId = user && user._id
  return () => {
    const [laterUser, laterCompany] = now()
    return (laterUser && laterUser._id) === userId && laterCompany === company
  }
}
