/*
 * Makes, polls and confirms the scenes behind QR codes. An admin creates an invitation, the
 * scanning side asks for its state with getScene, and updateScene confirms the kinds that need no
 * joining. The scene row is what the devices share, so each step names it by sceneId and kind.
 */
import { lookAtScene, makeScene, openScene, sceneKinds, useScene } from '../../accounts/scenes.ts'
import { joinedCompany } from '../../accounts/joining.ts'
import { action, refuse } from '../../action.ts'
import { drawCode } from '../../files/drawCode.ts'
import { flag, id, object, oneOf, text } from '../../input.ts'

/** An invitation to the caller's company, as a code to scan. */
export const createSceneQrCode = action({
  access: 'admin',
  writes: true,
  input: object({ scene: oneOf(['mbjoin']), data: object({ multiple: flag }) }),
  run({ db, company, now, origin }, { scene, data: { multiple } }) {
    const { id: sceneId } = makeScene(db, { kind: scene, company, multiple }, now)
    const address = `${origin}/#/pages_shared/qrcode-authorize?scene=${scene}&sceneId=${sceneId}`
    return { sceneId, scene, qrcode: drawCode(address) }
  },
})

export const getScene = action({
  access: 'login',
  input: object({ sceneId: id, scene: text(20) }),
  run({ db, account, now }, { sceneId, scene }) {
    // Asked before lookAtScene, so an account that already joined through this scene gets state 9
    // whatever the scene itself would report.
    const isAnswered = ['mbjoin', 'mbbind'].includes(scene) && !!joinedCompany(db, sceneId, account)
    return isAnswered ? { sceneId, scene, state: 9, message: '' } : lookAtScene(db, sceneId, scene, now)
  },
})

/** The confirming account is the caller; whatever else the phone tells of him is dropped. */
export const updateScene = action({
  access: 'login',
  writes: true,
  input: object({
    sceneId: id,
    scene: oneOf(sceneKinds),
    data: object({ longitude: text(40), latitude: text(40), name: text(200), address: text(300) }).optional(),
  }),
  run({ db, account, now }, { sceneId, scene, data }) {
    // The input admits all of sceneKinds, but only these two are confirmed here.
    if (scene !== 'pclogin' && scene !== 'local') refuse('二维码无效，请核对后重试')
    useScene(db, openScene(db, sceneId, scene, now), scene === 'pclogin' ? { account } : data)
  },
})
