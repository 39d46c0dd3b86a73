/*
 * Sends calls and uploads to the backend and keeps the login session in storage. Both go through
 * post, which adds the stored token, sets a time limit and turns failures into plain objects with
 * a message. Replies can prolong the session or bring a new token; either way the listeners are
 * told after storage is up to date.
 */
import type { Cloud } from '../contract'
import { storage } from './storage'

const TOKEN = 'uni_id_token'
const EXPIRES = 'uni_id_token_expired'
const PATIENCE = 60_000
const refreshed = new Set<() => void>()

function keepSession(ends: number, token?: string): void {
  if (token) storage.set(TOKEN, token)
  storage.set(EXPIRES, ends)
  for (const listener of refreshed) listener()
}

/** Posts to our backend. No answer at all is "request:fail", so that callers may try again. */
async function post(path: string, body: BodyInit, headers: Record<string, string>) {
  const stop = new AbortController()
  const timer = setTimeout(() => stop.abort(), PATIENCE)
  try {
    // The token is read anew each time, because a logout only removes the key.
    const response = await fetch(path, {
      method: 'POST',
      body,
      headers: { ...headers, authorization: storage.get<string>(TOKEN) },
      signal: stop.signal,
    })
    const result = await response.json()
    const ends = Number(response.headers.get('x-session-ends'))
    // A logout may have removed the token while the request was under way; then no expiry is
    // written back.
    if (ends && storage.get(TOKEN)) keepSession(ends)
    return { result, rights: response.headers.get('x-rights') ?? '' }
  } catch (error) {
    console.warn(path, error)
    // Whatever fails inside the try ends here, an answer that is not JSON included. Just the abort
    // by the timer counts as a timeout.
    throw {
      message: stop.signal.aborted ? 'timeout 请求超时，请稍后重试' : 'request:fail 网络连接失败，请检查网络后重试',
    }
  } finally {
    clearTimeout(timer)
  }
}

export const cloud: Cloud = {
  async call(name, envelope, { requestId = '', earlier = [] } = {}) {
    const headers = {
      'content-type': 'application/json',
      'x-request-id': requestId,
      ...(earlier.length && { 'x-earlier-requests': earlier.join() }),
    }
    const { result, rights } = await post(`/call/${name}`, JSON.stringify(envelope), headers)
    if (result.token && result.ends) keepSession(result.ends, result.token)
    return { result, rights }
  },
  async upload({ path, cloudPath }) {
    const content = await (await fetch(path)).blob()
    // Each part of the path is encoded by itself, so the slashes between them remain separators.
    const { result } = await post('/upload/' + cloudPath.split('/').map(encodeURIComponent).join('/'), content, {})
    if (!result.fileID) throw { message: result.message || '上传文件失败', code: result.code }
    return result
  },
  // A missing or unreadable expiry comes out as 0.
  session: () => ({ expires: Number(storage.get(EXPIRES)) || 0 }),
  forget() {
    storage.remove(TOKEN)
    storage.remove(EXPIRES)
  },
  onSessionRefresh: (listener) => void refreshed.add(listener),
}
