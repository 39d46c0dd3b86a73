import { HAN, MEASURES } from './numbers.ts'
import { ENOUGH, TAKING_BACK } from './sentences.ts'

/** Between two goods these only join them. */
export const JOINT = /^(?:[ /\\|+&~.:×-]|的|和(?!路雪|其正)|加(?!多宝|碘|加|州))+/

// No goods' name begins or ends with these.
const GREETING =
  '[嗯呃额哦噢诶哎]|喂(?!食)|[早中下晚][上午]好|早安|老板娘?好?(?!鱼)|师傅|早(?= |$)|[你您]好|在[吗么]|抱歉|不好意思|哎呀|啊|等[等下]|等一下|对了|亲(?=[ ~]|$)|[店家]里|我[这那][边里]?|那就|其中|首先|其次|最后|另外|然后|还有'
const TIME = String.raw`[上下中]午|[早晚]上|[\d一二两三四五六七八九十]+点半?之?前?`
const DAY = String.raw`[今明后]天|[今明][早晚]|(?:周|星期)[一二三四五六日天]|\d+月\d+[日号]?|\d{1,2}[日号](?=[送到前])`
const ASKING = `${GREETING}|${DAY}|${TIME}|麻烦|帮忙|[帮给]我们?|下单|来点|把(?!子)|以上|[上刚前][面次才]的?|[我还再想需]{0,3}要|再[来送拿加]|来(?!一桶|伊份|货)|送(?![到货去来给在往上下\\d ]|$)点?|拿(?!铁)`
const OPENING = new RegExp(
  `^(?:${ASKING}|${TAKING_BACK})(?: ?(?:${ASKING}|再?(?:[送来订][货到]?|拿(?!铁)|留(?!兰)|[配备拉捎](?= ))|一下))*[ :~]*`,
)
const CLOSING = `(?:谢谢|多谢|感谢|辛苦|麻烦|拜托)[你您啦了哈]?(?:老板娘?)?|(?:${ENOUGH})了?|就这[些样]|尽快|急|一起|[试尝看](?:[试尝看]|一?下)看?`
// "酒吧" and "娃哈哈" end so.
const PARTICLE = '来着|(?<!酒)吧|[啊呗哦呢嘛吗呀啦哟噢]|(?<!哈)哈'
const LEADING_TO_COUNT =
  '的|这次|不够了?|快(?=[卖用])|还有|[先再还也就]|[加要来送拿留订整补]个?|多[加要来送拿]|[给帮]?我们?|(?<=我们?)备|需要|过来|到?[店家]里|(?<!我)是|大概|大约|差不多|最多|[最至]少|[减少]掉?|没[有货]?了|[卖用]完了|缺货|还?有货|整[箱件]|数量|库存|原来|从'
const NAME_END = new RegExp(
  String.raw`(?:[^\p{L}\p{N})\]】%°]|${DAY}|${TIME}|${LEADING_TO_COUNT}|${TAKING_BACK}|${CLOSING}|${PARTICLE})+$`,
  'u',
)
/** "可乐、雪碧每样5箱", "这两个都要5箱" */
const EACH = /(?:[每一][样种]|全部|(?:[这那]?[两二三四五六几][个样种])?(?:各|(?<![成首])都))$/
/** "5kg的珍珠米", "鸡精1kg装" */
const AFTER_SIZE = new RegExp(`(?<=\\d ?(?:${MEASURES}|公?斤|千克))(?:[的装]| ?/ ?[${HAN}](?![${HAN}]))`, 'gi')
/** These ask only where a count stands next to them: "加多宝5箱" and "带鱼5斤" are goods. */
const NO_NAME = /^(?:[再要来拿整送外加带发补订配备拉捎装搞零又共吧呗哦嗯啊呢嘛哈呀啦了吗 ]|等等)*$/

/** A name without what only leads to it or to its count; it ends with "各" where the count is for each of several. */
export function nameIn(text: string): string {
  const name = text
    .replace(JOINT, '')
    .replace(/^\([^()]*\)(?=.)/, '')
    .replace(/^\d{1,2}[.、) ] ?(?=\D)/, '')
    .replace(/^[^:]*: ?(?=\S)/, '')
    .replace(OPENING, '')
    .replace(NAME_END, '')
    .replace(EACH, '各')
    .replace(AFTER_SIZE, '')
  return NO_NAME.test(name) || !/[\p{L}\d]/u.test(name) ? '' : name
}

/** What people say around an order. Each of these words may begin or end a goods' name, but none is made of them alone. */
const TALK = new RegExp(
  [
    `${GREETING}|${DAY}|${TIME}|${CLOSING}|${PARTICLE}`,
    'ok|收到|没问题|可以|恭喜发财|生意兴隆|[好行对的了都也要能先就请给你我再还是一在 ]',
    '送[货到]?|自提|准备|放|马上|快点?|打电话|联系|[过来]*拿|到|几点|什么时候|一会儿?|老地方|地址|门口|后门|楼[上下]|有?电梯',
    String.raw`[${HAN}]{2}[路街]\d+号|\d+(?:号?楼|[栋幢]|单元\d*|室)`,
    '货到付款|[付转结]账?\\d*|[货到]?款|现金|微信|支付宝|[月年]底|[价多少]*钱|便宜点?|共|发票|开票',
    String.raw`(?:电话|手机)?1[3-9]\d{9}`,
  ].join('|'),
  'gi',
)

/** Tells whether a text orders nothing: "好的", "送到后门", "货到付款", "电话13800138000". */
export const isTalk = (text: string): boolean => text !== '' && text.replace(TALK, '') === ''
