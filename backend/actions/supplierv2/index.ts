/*
 * Reads, saves and hides the suppliers of a company. Saving goes through `saveParty`, as it does
 * for customers, but without groups or owners; what is special here is the code that a new
 * supplier gets when none was typed.
 */
import { z } from 'zod'
import { action, refuse } from '../../action.ts'
import { partyFields, partyQuery, saveParty } from '../../catalogue/parties.ts'
import { listSuppliers, readSupplier } from '../../catalogue/suppliers.ts'
import { flag, id, list, object, picture, text } from '../../input.ts'

export const listSupplier = action({
  access: 'member',
  input: object({ ...partyQuery, isOn: flag }),
  run: listSuppliers,
})

export const getSupplier = action({
  access: 'member',
  input: object({ supplierId: id }),
  run: (context, { supplierId }) => readSupplier(context, supplierId),
})

/**
 * Fields with a default are filled in on an edit too: without `state` in the request, `saveParty`
 * gets 1. `imgs` has no default and stays undefined.
 */
const supplierForm = object({
  ...partyFields,
  code: text(50),
  state: z.literal([0, 1]).default(1),
  added_tax: text(20),
  invoice: z.literal([0, 1]).default(0),
  identify_no: text(50),
  bank_name: text(100),
  bank_account: text(50),
  delivery_type: z.literal(['', 1, 2, 3, 9]).default(''),
  remark: text(1000),
  imgs: list(picture, 4).optional(),
})

export const saveSupplier = action({
  access: 'supplier-create',
  writes: true,
  input: object({ supplierId: id, data: supplierForm }),
  run({ db, company, now }, { supplierId, data }) {
    if (!supplierId && !data.code) {
      // Hidden suppliers are counted too, so hiding one doesn't set the number back. With 11 rows
      // the next code is GYS0012; past 9999 it just grows longer, as `padStart` cuts nothing off.
      const { made } = db.one<{ made: number }>('select count(*) made from supplier where company = :company', {
        company,
      })!
      data.code = `GYS${String(made + 1).padStart(4, '0')}`
    }
    return saveParty(db, 'supplier', company, supplierId, data, now)
  },
})

export const deleteSupplier = action({
  access: 'supplier-delete',
  writes: true,
  input: object({ supplierId: id }),
  run({ db, company }, { supplierId }) {
    // `hidden = 0` makes a second deletion change no row, which is then refused.
    const gone = db.run('update supplier set hidden = 1 where company = :company and id = :supplierId and hidden = 0', {
      company,
      supplierId,
    })
    if (!gone) refuse('该供应商已删除')
  },
})
