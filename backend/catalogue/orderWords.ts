/** What people count goods in, also where the shop's own list lacks it. */
export const COMMON_UNITS = [
  ...'箱件瓶罐听包袋盒桶提条支根个只双对套组打捆把台张片块枚粒斤吨卷板排筐盘份串壶坛',
  '公斤',
  '千克',
]
/** Typed in a hurry. */
export const TYPOS: Record<string, string> = { 厢: '箱', 平: '瓶' }
export const CASES = ['箱', '件']
/** "3提2罐" is said of these. */
export const PACKS = ['提']
export const WEIGHTS = ['斤', '公斤', '千克', '吨', 'kg']
/** "2 L" is a size, whatever stands next to it. */
export const MEASURES = 'ml|l|kg|g|cm|mm|m|克|升|毫升|寸|度|号'

const DIGITS = ['零〇', '一壹', '二贰两兩俩', '三叁仨', '四肆', '五伍', '六陆', '七柒', '八捌', '九玖']
const SCALES: Record<string, number> = { 十: 10, 拾: 10, 百: 100, 佰: 100, 千: 1000, 仟: 1000 }
const NUMERALS = [...DIGITS, ...Object.keys(SCALES), '半'].join('')
/** "千张" and "百合" are goods. */
export const NUMBER = String.raw`(?:(?<![\d.])\d{1,7}(?:\.\d{1,3})?|(?<!统)(?![百千佰仟])[${NUMERALS}]{1,8})`
/** "3-5箱", "5,6箱", "5箱或6箱" */
export const RANGE = '[-~—–到至或,、]'
const UNSURE = /[^零〇十百千拾佰仟][^十百千拾佰仟]/

/** Goods that begin like a count. */
export const BRANDS = ['六个核桃', '三只松鼠', '四个圈', '五个农民']
/** "来一桶" is mostly said of oil: it is a brand only where the shop has it. */
export const OWN_BRANDS = ['来一桶']
/** Earlier goods by their place: "第二个", "最后一个", "前两个", "后面那个" */
export const PLACE = String.raw`(?:(?:[前后]面)?那[个种]|(?:(?:倒数)?第|最后|前面?|头) ?(?:\d{1,2}|[${NUMERALS}]{1,3}) ?[个种样项行款])`
/** Between two goods these only join them. */
export const JOINT = /^(?:[ /\\|+&~.:×-]|的|和(?!路雪)|加(?!多宝|碘|加))+/

// No goods' name begins or ends with these.
const GREETING =
  '[早中下晚][上午]好|早安|老板娘?好|老板娘?(?=[ 我给来要早在你您]|$)|早(?= |$)|[你您]好|在[吗么]|抱歉|不好意思|哎呀|啊|等一?下|亲(?= |$)|[店家]里|另外|然后|还有'
const TIME = String.raw`[上下中]午|[早晚]上|\d+点半?之?前?`
const DAY = String.raw`[今明后]天|[今明][早晚]|(?:周|星期)[一二三四五六日天]|\d+月\d+[日号]?`
const ASKING = `${GREETING}|${DAY}|${TIME}|麻烦|帮忙|[帮给]我们?|下单|来点|把(?!子)|[上刚前][面次才]的?|[我还再想需]{0,3}要`
export const WRONG = '不对|算了|更正|改一下|太?多了|(?:数量)?(?:[说写打搞]错了?|(?<![不没])错了)'
const TAKING_BACK = `(?:不要|不用|取消|(?<!是)不是|不送|别[送发拿]|[删去]掉|${WRONG})了?[吧哈啊啦]?`
export const OPENING = new RegExp(
  `^(?:${ASKING}|${TAKING_BACK})(?: ?(?:${ASKING}|再?(?:[送来][货到]?|拿(?!铁)|留(?!兰)|订)|一下))*[ :]*`,
)
const CLOSING = '(?:谢谢|多谢|感谢|辛苦|麻烦|拜托)[你您啦了哈]?(?:老板娘?)?|就[行好]了?|就可以|够了|尽快|急'
// "酒吧" and "娃哈哈" end so.
const PARTICLE = '(?<!酒)吧|[啊呗哦呢嘛吗呀啦哟噢]|(?<!哈)哈'
const LEADING_TO_COUNT =
  '的|[先再还也就]|[加要来送拿留订]个?|多[加要来送拿]|[给帮]?我们?|(?<=我们?)备|需要|过来|到?[店家]里|(?<!我)是|大概|大约|差不多|最多|[最至]少|[减少]掉?|没有?了|[卖用]完了|缺货|数量|库存|原来|从'
export const NAME_END = new RegExp(
  String.raw`(?:[^\p{L}\p{N})\]】%°]|${LEADING_TO_COUNT}|${TAKING_BACK}|${CLOSING}|${PARTICLE})+$`,
  'u',
)
/** "可乐、雪碧每样5箱" */
export const EACH = /(?:各|每[样种]|全部|(?<![成首])都)$/
/** These ask only where a count stands next to them: "加多宝5箱" and "带鱼5斤" are goods. */
export const NO_NAME = /^(?:[再要来拿整送加带发补订零又吧呗哦嗯啊呢嘛哈呀啦了吗 ]|等等)*$/

/** "5箱改成3箱", "5箱，不对，是3箱" */
export const CORRECTION = `[改变][成为]?|换成|[加减]到|[哦噢啊不]{1,3}不是?|${WRONG}|->|→`
/** "修改：可乐4箱", "换冰红茶" */
export const CHANGE = '(?:[修更]改|改(?![天日期])|换(?![货洗季]))[成为]?'
/** "不好意思，可乐要4箱" */
export const HESITATION = '不好意思|抱歉|对不起|等等|等一?下'
/** Who writes so orders nothing, or not yet, or says only roughly how much. */
export const DOUBT = new RegExp(
  [
    `${TAKING_BACK}|没货|没有就|退(?![热烧])|[少缺漏坏]了|换货|[减少]掉? ?(?=[\\d${NUMERALS}])`,
    '或|大概|大约|差不多|左右|最多|[最至]少|如果|的话|多少|比上|吗$|[?]|、[^、]*(?:都|全部)改成',
  ].join('|'),
)
/** Before a count it tells of goods that somebody has, had or gave back, or of several shops. */
export const TOLD =
  /[有剩退欠赠换缺差了坏破漏错各每]|过(?:$|期)|多发|盘点|收到|到货|昨天|上次|上月|个月|记得|那(?=$|些|几)/
/** "张姐要可乐" */
export const ASKED_FOR = /^(.{1,20}?)[要送订留](.{2,})/
/** Its numbers count houses. */
export const STREET = /(?:[路街巷弄村]|小区)$/

/** "两" is 2, "十二" 12, "一百二" 120 and "半" 0.5. Nobody knows what "两三" will be. */
export function numberOf(text: string): number | null {
  if (/^\d/.test(text)) return Number(text)
  if (UNSURE.test(text)) return null
  let [sum, digit, scale] = [0, 0, 1]
  for (const letter of text) {
    const next = SCALES[letter]
    if (next) {
      sum += (digit || 1) * next
      scale = next / 10
      digit = 0
    } else if (letter === '半') sum += 0.5
    else {
      digit = DIGITS.findIndex((same) => same.includes(letter))
      if (!digit) scale = 1
    }
  }
  return sum + digit * scale
}
