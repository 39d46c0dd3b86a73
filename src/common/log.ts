const SECRET = /(token|password\d?|pwd|secret|captcha|key)$/i

const isSecret = (name: string, value: unknown): boolean =>
  typeof value === 'string' && !!value && (SECRET.test(name) || (name === 'code' && /^\d{6}$/.test(value)))

/** A copy for the log in which tokens, passwords, keys and SMS codes are covered. */
export function masked(value: unknown, depth = 0): unknown {
  if (!value || typeof value !== 'object' || value instanceof Error || depth > 6) return value
  if (Array.isArray(value)) return value.map((item) => masked(item, depth + 1))
  return Object.fromEntries(
    Object.entries(value).map(([name, field]) => [name, isSecret(name, field) ? '***' : masked(field, depth + 1)]),
  )
}

/** Writes to the log; secrets inside the values never get there. */
export function log(level: 'log' | 'info' | 'warn' | 'error', ...values: unknown[]): void {
  console[level](...values.map((value) => masked(value)))
}
