/*
 * Loads an invitation when the component is mounted and leads the user into the company. Someone
 * who has joined already is asked at once; otherwise the page shows company and member and calls
 * showConfirmModal later. Both ways end in enter.
 */
import { onMounted, ref } from 'vue'
import { getMemberInviteInfo } from '@/api/organization'
import { common } from '@/common/common'
import { confirm } from '@/common/confirm'
import { toldByRequestLayer } from '@/common/http'
import { forPeople } from '@/common/http/transient'
import type { Failure } from '@/host'
import type { Invitation } from '@/records/member'
import { appStore } from '@/store'

/** Who invites, and the way into his company once the invitation is accepted. */
export function invitation(scene: 'mbjoin' | 'mbbind', sceneId: string) {
  const company = ref<Invitation['company']>({ _id: '', name: '', logoUrl: '' })
  const member = ref<NonNullable<Invitation['member']>>({ name: '', telephone: '', work_no: '' })
  const message = ref('')

  onMounted(async () => {
    try {
      const { data } = await getMemberInviteInfo(scene, sceneId)
      // Returns before company is filled, so the id and name are taken from the reply itself.
      if (data.joined) return void enter(data.company._id, `您已是【${data.company.name}】的成员`)
      company.value = data.company
      if (data.member) member.value = data.member
    } catch (failure) {
      message.value = forPeople((failure as Failure).message) || '错误'
    }
  })

  async function enter(companyId: string, content: string): Promise<void> {
    const question = { title: '提示', content, cancelText: '回到主页', confirmText: '进入商户' }
    if (await confirm(question)) {
      // Turned into true so that success can be told from a request that failed and gave nothing.
      const isIn = await toldByRequestLayer(appStore.dispatch('user/switchCompany', companyId).then(() => true))
      // Without any company the home page would send him to found one.
      if (!isIn) return enter(companyId, content)
    }
    // Reached by declining as well as by a successful switch.
    common.toHome()
  }
  // Reads the id when called, so the invitation must have loaded by then.
  const showConfirmModal = (content: string) => enter(company.value._id, content)

  return { company, member, message, showConfirmModal }
}
