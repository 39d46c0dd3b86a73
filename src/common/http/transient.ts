/** A failure whose text holds one of these words was the network's, and is worth another try. */
export const TRANSIENT_WORDS = [
  'timeout',
  '超时',
  'maxMemoryUsage',
  'unexpectedly',
  'network',
  '网络',
  'ETIMEDOUT',
  'ECONNREFUSED',
  'ECONNRESET',
  'ENOTFOUND',
  'EAI_AGAIN',
  'socket',
  'socket hang up',
  'InternalServerError',
  'ServiceUnavailable',
  'GatewayTimeout',
  'BadGateway',
  'request:fail',
].map((word) => word.toLowerCase())

export function isTransient(text: string): boolean {
  const lower = text.toLowerCase()
  return TRANSIENT_WORDS.some((word) => lower.includes(word))
}

/** The text of a failure without its first word, which is for programs. */
export const forPeople = (message: string): string => message.replace(/^(request:fail|timeout) /, '')
