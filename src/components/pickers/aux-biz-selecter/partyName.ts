import { listMember } from '@/api/organization'
import { getStore } from '@/api/storev2'
import { getSupplier } from '@/api/supplierv2'

/** Who stands behind the id in a link. A member may have left: the list knows him no more, and nobody complains. */
const names = {
  store: async (id: string) => (await getStore(id)).data.name,
  supplier: async (id: string) => (await getSupplier(id)).data.name,
  async member(id: string) {
    const { data } = await listMember({ pageSize: 100, simple: true, hasCreator: true })
    return data.data.find(({ _id }) => _id === id)?.name ?? ''
  },
}

export const partyName = (type: keyof typeof names, id: string): Promise<string> => names[type](id)
