/*
 * Draws the notes that go with goods: deliveries, returns and purchases. LOOKS holds what sets the
 * templates apart, and note turns a look into a handler whose build adds logo, heading, code,
 * party, goods table, signatures and footer text to a panel and hands back its JSON. Settings come
 * from the page or from the document, and lose their money parts when the lines carry no totals.
 * Heading, party, columns and summary rows work from the same data and settings, so both must be
 * settled before the panel is filled.
 */
import type { Css, PainterColumn, PainterHandler, PainterNode, PanelOptions } from '@/records/board'
import type { PrintData } from '@/records/print'
import { dayOf, GAP, line, lines, partyBlock, signatureRow, told } from './blocks'
import { fillPieces } from './cloth'
import { shownColumns } from './formatters'
import { textNode, viewNode } from './nodes'
import { PanelTemplate } from './panel'
import { summaryRows, type SummaryLook } from './summary'

type Settings = Record<string, any>

/**
 * Names are keys of a goods line, and flex is a column's weight against the others: these add up
 * to 24, so the goods' name starts from 5/24. withoutMoney also falls back on this list when the
 * settings name no columns.
 */
const COLUMNS: PainterColumn[] = [
  { label: '序号', name: '$index', flex: 1 },
  { label: '商品名称', name: 'goods_name', flex: 5 },
  { label: '编号', name: 'goods_no', flex: 3 },
  { label: '规格', name: 'goods_spec', flex: 3 },
  { label: '单位', name: 'goods_unit', flex: 2 },
  { label: '数量', name: 'goods_cnt', flex: 2 },
  { label: '单价', name: 'goods_price', flex: 2 },
  { label: '小计', name: 'total_money', flex: 3 },
  { label: '备注', name: 'remark', flex: 3 },
]

const MADE_AND_RECEIVED = ['制单人(盖章/签字):', '收货人(盖章/签字):'] as const
const MADE_AND_CHECKED = ['制单人(盖章/签字):', '审核人(盖章/签字):'] as const

/** How one note for goods differs from the others. */
interface NoteLook {
  panel: PanelOptions
  /** Where the company's picture stands; without a place there is none. */
  logo?: Css
  heading(data: PrintData, settings: Settings): PainterNode[]
  /** Where the code stands that leads to the document. */
  code: Css
  party(data: PrintData, settings: Settings): PainterNode[]
  columns: PainterColumn[]
  table: { minRowNum?: number; style?: { th: Css }; [css: string]: unknown }
  signatures: readonly [string, string]
  signature?: Css
  /** Of the rows at the end and below the table. */
  ending?: Css
  summary?: SummaryLook
  /** Follows the settings that came with the document, not those of the page. */
  isSetByDocument?: boolean
}

/** A long name ends before the code in the corner. */
const BESIDE_CODE = { paddingRight: '110px' }

/**
 * Makes a heading function from its fixed parts. The setting alone decides whether room is kept
 * for the code; css is spread last, so it can override the margin and that room.
 */
const heading =
  (suffix: string, name: Css, css: Css = {}, text: Css = {}): NoteLook['heading'] =>
  ({ company }, { showWxQrcode }) => [
    viewNode({ marginLeft: company.logoUrl ? '90px' : '0px', ...(showWxQrcode && BESIDE_CODE), ...css }, [
      line(told(company.name) + suffix, { fontWeight: 'bold', ...name }),
      line(`地址：${told(company.address)}`, text),
      line(`电话：${told(company.telephone)}`, text),
    ]),
  ]
const party =
  (title: string, marginTop: string): NoteLook['party'] =>
  (data) => [partyBlock(data, title, { marginTop })]

/**
 * The ground for the other looks, which spread it and replace whole keys: nothing inside a key is
 * merged. So bhTempl, whose logo names just left and top, loses the width of 80px and gets the
 * 70px that note starts from.
 */
const DEFAULT: NoteLook = {
  panel: { width: '1050px' },
  logo: { left: '25px', top: '25px', width: '80px' },
  heading: heading('', { fontSize: '28px' }, { paddingBottom: '10px' }),
  code: { top: '20px', right: '25px' },
  party: party('客户', '12px'),
  columns: COLUMNS,
  table: { marginTop: '6px' },
  signatures: ['发货人(盖章/签字):', '收货人(盖章/签字):'],
}

/**
 * Serves salesRefund as it is, and the purchase looks through a second spread. Their summary
 * replaces this one whole, which is why purchaseRefund repeats hasReason.
 */
const RETURN: NoteLook = {
  ...DEFAULT,
  logo: { left: '30px', top: '30px' },
  heading: heading('(退货单)', { fontSize: '26px' }),
  code: { top: '30px', right: '30px' },
  party: party('客户', '16px'),
  signatures: MADE_AND_CHECKED,
  summary: { paid: '本单退款', paidDiscount: '优惠', hasReason: true, noticeStays: true },
}

const BEHIND_LARGE_TEXT = { marginLeft: '136px' }
const KAI = 'FangZhengKaiTi'

const LOOKS: Record<string, NoteLook> = {
  default: DEFAULT,
  default2: {
    ...DEFAULT,
    panel: { width: '1000px', fontSize: '16px' },
    logo: { left: '30px', top: '30px' },
    heading: heading('', { fontSize: '26px' }, {}, { fontSize: '16px' }),
    code: { top: '25px', right: '25px' },
    party: (data, { showStoreIdentity }) => [
      partyBlock(data, '客户', { marginTop: '16px' }),
      ...(showStoreIdentity
        ? [line(`购货单位: ${told(data.bizInfo.identity?.business_name)}`, { fontSize: '16px' })]
        : []),
    ],
    table: { marginTop: '12px', fontSize: '16px', style: { th: { fontWeight: 'bold' } } },
    signature: BEHIND_LARGE_TEXT,
  },
  simple: {
    ...DEFAULT,
    panel: { width: '900px' },
    logo: undefined,
    // With a code in the corner, the same 110px go on the left as on the right, so the centred
    // lines stay in the middle.
    heading: ({ company }, { showWxQrcode }) => [
      viewNode({ textAlign: 'center', ...(showWxQrcode && { ...BESIDE_CODE, paddingLeft: '110px' }) }, [
        line(`${told(company.name)}送货单`, { fontSize: '32px', fontFamily: 'YiPinCXT' }),
        line(`地址：${told(company.address)}`, { fontSize: '18px' }),
        line(`电话：${told(company.telephone)}`, { fontSize: '18px' }),
      ]),
    ],
    party(data) {
      const { name, telephone, address } = data.bizInfo
      const text = `客户: ${told(name)}${telephone ? `  电话: ${telephone}` : ''}${address ? `  地址: ${address}` : ''}`
      return [
        viewNode({ display: 'flex', marginTop: '6px' }, [
          viewNode({ flex: 18 }, [textNode(text, { paddingRight: '12px' })]),
          lines({ flex: 6, textAlign: 'right' }, [dayOf(data, 'YYYY 年 MM 月 DD 日')]),
        ]),
      ]
    },
    columns: COLUMNS.filter(({ name }) => name !== 'goods_no').map((column) =>
      column.name === 'goods_spec' ? { ...column, label: '规格型号' } : column,
    ),
    table: { marginTop: '6px', style: { th: { fontWeight: 'bold' } } },
    summary: { capitals: '(金额大写) ', totalCss: { fontWeight: 'bold' }, noticeStays: true },
  },
  basic: {
    ...DEFAULT,
    panel: { width: '1000px' },
    logo: undefined,
    heading({ company, ordersDetail }, { showWxQrcode }) {
      // The code stands 25px from the right and is 90px wide, so it ends 115px in; 120px puts the
      // title and number just beside it. The padding of the company's lines grows from 215px to
      // 310px to match.
      const place = showWxQrcode ? { top: '45px', right: '120px' } : { top: '25px', right: '25px' }
      const kai = { fontFamily: KAI, textAlign: 'right' }
      return [
        viewNode({ paddingRight: showWxQrcode ? '310px' : '215px', fontFamily: KAI }, [
          line(told(company.name), { fontSize: '36px' }),
          line(`地址：${told(company.address)}`, { fontSize: '18px' }),
          line(`电话：${told(company.telephone)}`, { fontSize: '18px' }),
        ]),
        viewNode({ position: 'absolute', ...place, width: '300px' }, [
          line('送货单', { fontSize: '32px', ...kai }),
          line(`No：${told(ordersDetail.orders_no)}`, { fontSize: '18px', ...kai }),
        ]),
      ]
    },
    code: { top: '25px', right: '25px' },
    party(data) {
      const { name, address, contact, telephone } = data.bizInfo
      return [
        viewNode({ display: 'flex', fontSize: '16px', marginTop: '10px' }, [
          lines({ flex: 11, ...GAP }, [`客户: ${told(name)}`, `地址: ${told(address)}`]),
          lines({ flex: 6, ...GAP }, [`联系人: ${told(contact)}`, `电话: ${told(telephone)}`]),
          lines({ flex: 8, textAlign: 'right' }, [' ', `日期: ${dayOf(data)}`]),
        ]),
      ]
    },
    columns: COLUMNS.map((column) => {
      // Looked up by name and laid over the column: total_money gets a new label but keeps its
      // flex of 3, and a name missing here spreads undefined, which changes nothing.
      const changes: Record<string, Partial<PainterColumn>> = {
        $index: { flex: 1.3 },
        goods_name: { flex: 4 },
        goods_no: { flex: 4 },
        total_money: { label: '金额' },
      }
      return { ...column, ...changes[column.name] }
    }),
    table: { marginTop: '12px', fontSize: '16px' },
    ending: { fontSize: '16px', lineHeight: '26px' },
    signature: BEHIND_LARGE_TEXT,
    summary: {
      figures: '￥',
      totalCss: { fontFamily: KAI, fontWeight: 'bold', fontSize: '20px' },
      notice: '如有错漏等质量异议，请于收货后15天内书面提出，逾期做实，并请按时付款',
      noticeStays: true,
    },
  },
  bhTempl: {
    ...DEFAULT,
    logo: { left: '25px', top: '25px' },
    heading: heading('', { fontSize: '26px', marginBottom: '6px' }),
    code: { top: '25px', right: '25px' },
    party: party('客户', '6px'),
    columns: [
      { label: '序号', name: '$index', flex: 1 },
      { label: '品名', name: 'goods_name', flex: 3 },
      { label: '编号', name: 'goods_no', flex: 1.5 },
      { label: '规格', name: 'goods_spec', flex: 2 },
      ...Array.from({ length: 8 }, (_, place) => ({
        label: String(place + 1),
        name: `goods_cnt_${place}`,
        flex: 1,
        visible: true,
      })),
      { label: '单位', name: 'goods_unit', flex: 1 },
      { label: '米数', name: 'goods_cnt', flex: 1.5 },
      { label: '码数', name: 'bh_size_cnt', flex: 1.5, visible: true },
      { label: '单价', name: 'goods_price', flex: 1.5 },
      { label: '金额', name: 'total_money', flex: 2 },
      { label: '备注', name: 'remark', flex: 1.5 },
    ],
    table: { marginTop: '6px', minRowNum: 5, style: { th: { fontWeight: 'bold' } } },
    signatures: MADE_AND_RECEIVED,
    signature: { marginTop: '-15px' },
    ending: { marginTop: '15px' },
    summary: {
      notice:
        '温馨提示: 请核对本单后验证，如发现质量问题，应于交货之日起五天内与本公司联系协商解决，经裁剪或超出本期限，本公司概不负责,布购货，非质量问题，恕不退换，谢谢合作!           (白单存根、红单客户、黄单财务)',
      noticeStays: true,
      tail: 5,
      isCloth: true,
    },
    isSetByDocument: true,
  },
  salesRefund: RETURN,
  purchaseDefault: {
    ...RETURN,
    heading: heading('(购货单)', { fontSize: '26px' }),
    party: party('供应商', '16px'),
    summary: { paid: '本单付款', paidDiscount: '付款优惠', hasDebtBefore: false, noticeStays: true },
  },
  purchaseRefund: {
    ...RETURN,
    heading: heading('(购退单)', { fontSize: '26px' }),
    party: party('供应商', '16px'),
    summary: { paid: '本单退款', paidDiscount: '优惠', hasDebtBefore: false, hasReason: true, noticeStays: true },
  },
}

/** Who may not know what goods cost gets a document without money: its zeros would be believed. */
function withoutMoney(settings: Settings): Settings {
  // Without a list, shownColumns would show every column, prices too, so the full list is written
  // out before the two are taken away. Columns marked visible, such as the pieces of cloth, stay
  // in either case.
  const items: string[] = settings.tableItems ?? COLUMNS.map(({ name }) => name)
  return {
    ...settings,
    tableItems: items.filter((name) => name !== 'goods_price' && name !== 'total_money'),
    ...{ showSummary: false, showGoodsSummary: false, showUnSettleAccumulate: false },
  }
}

const note = (look: NoteLook): PainterHandler => ({
  build(sent, { themeData = {}, home } = {}) {
    // Must come before the lines are read: goods_cnt_0 and its neighbours, and the totals of rolls
    // and yards, are filled in on the copy that fillPieces returns. Pieces of 10, 20 and 0 fill
    // three columns but count as two rolls.
    const data = look.summary?.isCloth ? fillPieces(sent) : sent
    const { company, ordersDetail } = data
    const lines = ordersDetail.orders_goods ?? []
    // The key counts, not the amount: a total of 0 still means that money may be shown, and one
    // such line is enough. A document without lines also passes, since nothing in it tells
    // otherwise.
    const knowsMoney = !lines.length || lines.some((line) => 'total_money' in line)
    // Page settings are empty when none are given; as long as money is known, shownColumns then
    // finds no tableItems and shows every column of the look.
    const chosen: Settings = look.isSetByDocument ? data.themeSet : themeData
    const settings = knowsMoney ? chosen : withoutMoney(chosen)
    const panel = new PanelTemplate(look.panel)
    // Needs both a place in the look and a picture from the company. look.logo is spread last, so
    // the width of 80px in DEFAULT wins over the 70px here.
    if (look.logo && company.logoUrl) {
      const size = { position: 'absolute', height: '70px', width: '70px' }
      panel.addImage({ src: company.logoUrl, ...size, ...look.logo })
    }
    for (const node of look.heading(data, settings)) panel.addSrcView(node)
    const code = { position: 'absolute', width: '90px', height: '90px', ...look.code }
    // The document's own code goes first; home is turned into a code when there is none. With
    // neither, or with the setting off, nothing is drawn.
    if (settings.showWxQrcode && ordersDetail.orders_qrcode) {
      panel.addImage({ src: ordersDetail.orders_qrcode, ...code })
    } else if (settings.showWxQrcode && home) panel.addQrcode({ text: home, ...code })
    for (const node of look.party(data, settings)) panel.addSrcView(node)
    panel.addTable({
      ...look.table,
      columns: shownColumns(look.columns, settings.tableItems),
      data: lines,
      footerFormatter: ({ colLen }: { colLen: number }) => summaryRows(colLen, data, settings, look.summary),
    })
    panel.addSrcView(signatureRow(data, look.signatures, look.ending, look.signature))
    if (settings.footerText) {
      // The font size is all that is taken over from ending: in basic the text gets 16px but keeps
      // its line height of 24px, and without an ending the size stays undefined.
      const { fontSize } = look.ending ?? {}
      panel.addText({ text: settings.footerText, lineHeight: '24px', textAlign: 'left', marginTop: '6px', fontSize })
    }
    return { data: panel.getJson(data) }
  },
})

export const goodsNotes: Record<string, PainterHandler> = Object.fromEntries(
  Object.entries(LOOKS).map(([name, look]) => [name, note(look)]),
)
