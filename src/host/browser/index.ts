import type { Operator, Push } from '../contract'
import { install } from '../drivers'
import { ble } from './ble'
import { cloud } from './cloud'
import { codes } from './codes'
import { device } from './device'
import { keepFiguresPlain } from './figures'
import { files, net } from './files'
import { maps } from './maps'
import { pictures } from './pictures'
import { place } from './place'
import { share } from './share'
import { sound } from './sound'
import { storage } from './storage'
import { updates } from './updates'

/** Only a phone's own shell reaches the operator; these codes lead to the SMS form. */
const operator: Operator = {
  prepare: () => Promise.reject({ message: 'one-tap login is not available', code: '30001' }),
  login: () => Promise.reject({ message: 'one-tap login is not available', code: '30002' }),
  close: () => {},
}

/** A browser has no push service of the operator's. */
const push: Push = {
  clientId: () => Promise.reject({ message: 'push messages are not allowed' }),
  onReceive: () => {},
  onClick: () => {},
  notify: () => Promise.reject({ message: 'push messages are not allowed' }),
}

install({
  storage,
  device,
  pictures,
  codes,
  sound,
  place,
  maps,
  cloud,
  operator,
  net,
  files,
  share,
  push,
  updates,
  ble,
})
keepFiguresPlain()
