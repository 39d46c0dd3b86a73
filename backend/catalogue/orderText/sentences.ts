import { anyOf, HAN, MEASURES, NUMBER, NUMERALS, PLACE } from './numbers.ts'
import { plainOrder } from './signs.ts'

export interface Sentence {
  parts: string[]
  /** "→" when it corrects what was said before, "⇢" when it does so if something was, else "". */
  sign: string
  /** Who writes so orders nothing, or not yet, or says only roughly how much. */
  isDoubtful: boolean
  /** Begins a line. */
  isLine: boolean
}

const WRONG =
  '不对|不算|作废|算了|更正|改一下|太?多了|(?:数量)?(?:[说写打搞弄发报看记][错反]字?了?|反了|(?<![不没])错了)'
export const ENOUGH = '就(?:[行好]|可以)|就?够'
const REFUSED = '不[要用送拿]|(?<!分)别[要送发拿](?!错)|取消'
export const TAKING_BACK = `(?:${REFUSED}|(?<!是)不是|[删去]掉|${WRONG})了?[吧哈啊啦]?`
/** "5箱改成3箱", "5箱，不对，是3箱" */
const CORRECTION = `[改变][成为]?|换成|[加减改]到|[哦噢啊不]{1,3}不是?|${WRONG}|->`
/** "修改：可乐4箱", "换冰红茶" */
const CHANGE =
  '(?:[修更][改新](?:一下)?|(?<![更修])改(?!天(?!然)|[日期良性到]|(?:一下)?(?:地址|时间|电话))|(?<![替更退兑])换(?![货洗季装新一]))[成为]?'
/** Where somebody has what he doesn't order. */
export const HERE = '(?:店里|家里|仓库里?|手[上里]|我[这那][里边]?)'
/** "没有就换绿茶3箱", "要是没货换绿茶" */
const LACKING = String.raw`没[有货了][^\s\d,。!;]{0,5}|[缺断]货|卖完了?|不行|(?:要是|如果|万一)[^\s\d,。!;]{1,9},?|的话,?`
/** "重新发一下：", "以这个为准：" */
const ANEW = '重新?[发下报写][一下单遍次]*|以[^\\s\\d,:]{1,4}为准|最终'
/** "不好意思，可乐要4箱" */
const HESITATION = '不好意思|抱歉|sorry|对不起|后来|其实|等等|等一?下|刚[才刚]|把(?!子)'
/** "哦不，雪碧4箱" */
const NO = '[哦噢啊]不(?![用要是好])|不(?=[,。!])'
/** "不好意思，可乐再加2箱" corrects nothing. */
const MORE = `再|还[要有]|另外|也[要来]|多[加要来送]|[加多] ?[\\d${NUMERALS}]`
const DOUBT = new RegExp(
  [
    `⊖|${TAKING_BACK}|没货|没有就|退(?![热烧])|[少缺漏坏]了|瘪|[那这][箱件包批]里?有|少[要来送拿订]|换货|[减少]掉? ?(?=[\\d${NUMERALS}])`,
    '或|大概|大约|差不多|左右|最多|[最至]少|如果|(?<!^(?:[今明]天|能)*送[货到]?)的话|多少|比上|要不|(?<!在)吗(?=$| )|[?]|、[^、]*(?:都|全部)→',
  ].join('|'),
)

/** Cuts an order into sentences, and tells what each does to those before it. `names` are those of the shop's goods in it. */
export function sentencesIn(order: string, unit: string, names: string[]): Sentence[] {
  const count = `${NUMBER} ?${unit}半?`
  const newCount = ` ?(?:[要来] ?)?(?:${count}|\\d{1,3}$)`
  const begins = `(?<=^|[,。!;] ?|${unit} |${count})(?:(?:[上前]面的?|我|都|数量|${HESITATION}|${NO})[\\s,]*)*`
  /** A letter, or the size in "绿茶500ml大概" */
  const letter = `(?:[^\\s\\d,。或]|\\d[\\d.]*(?:${MEASURES})(?![a-z]))`
  const signs = [
    [
      '取消这?个?(?:订单|单子?)|(?:订单|单子|[这那]个?单)先?(?:取消|作废)了?|订单不[要用]了?|当我没说|撤回|发错群了?|不是给你的?',
      '都不要了',
    ],
    [
      `((?:(?<=^|[\\s,。!;(a-z]|${unit})[^\\s\\d,。!;(]{0,6})?(?:${LACKING}) ?就?(?:[给帮]我)?)${CHANGE}(?![成为]? ?(?:${count}|[今明后下周]))(?= ?\\S)`,
      '\n$1\n⊖',
    ],
    [`(?<=^|[,。!;] ?|${unit} )${HERE}(?:[还只就]有|[还只就]?剩下?)(?! ?${count})(?= ?[${HAN}]{2})`, '\n⊖$&'],
    // "可乐先送2箱，剩下3箱明天送" may be 5.
    [`(先[送拿来要发][^,。!;\\n]{0,12}?${count})[ ,]*剩下?的?(?= ?${count})`, '⊖$1 '],
    // "可乐5箱，有货吗" and "今天能送吗" are no doubt about the 5.
    [
      `(?<=^|, ?|${unit} )(?:老板娘?|[现今明][在天]|[上下]午|都|还|能)*(?:有(?:没有货?|现?货?[吗嘛没])|(?:在|送[货到]?|到)[吗嘛])(?![\\d${HAN}])\\??`,
      ',',
    ],
    // "不对，是4箱" and "改4"
    [`(?:(?:${CORRECTION})[\\s,。:!]*){1,2}(?:应该|还(?=是))?是?(?=${newCount})`, '→'],
    // "可乐是4箱" and "不是5箱是4箱", which may be the first that is said of it
    [`(?:(?<![不都各样我])(?:应该|[还就也])?是|只要|现在|有点[多少]|怕?不够)(?=${newCount})`, '⇢'],
    // "可乐3箱就行"
    [`(?<![⇢${NUMERALS}] ?|(?:[再还也多加各都]|另外)[要来加送拿]? ?)(?=${count} ?(?:${ENOUGH}))`, '⇢'],
    // "不对，可乐4箱"; on a line of its own it is about the whole list below
    [
      `${begins}(?:(?:${WRONG}|${ANEW})(?=[\\s,。:!]|还?是[${HAN}])|${CHANGE})[ ,。:!]*(?:还?是(?=[${HAN}]))?(\\n?)(?=\\s*\\S)`,
      '\n→$1',
    ],
    // "其实是可乐4箱"
    [`${begins}(?:应该|我[说要]的)?是(?=[${HAN}]${letter}{1,12} ?${count})`, '\n→'],
    [`${begins}(?:${NO})[ ,。:!]*(\\n?)(?=[^ ,。:!])(?![^,。!;\\n]*(?:${MORE}))`, '\n→$1'],
    [`${begins}(?:${HESITATION})[ ,。:!]*(\\n?)(?=[^ ,。:!])(?![^,。!;\\n]*(?:${MORE}))`, '\n⇢$1'],
    // "可乐换成雪碧"
    [`(?:${CHANGE})(?=[${HAN}]{2}|[\\d.]+ ?(?:${MEASURES})的)`, '⊖\n'],
    // "各来5箱：可乐 雪碧"
    [`^各[来要]?( ?${count}) ?:(.+)`, '$2各$1'],
    // "可乐 箱 5" comes from a spreadsheet.
    [`(?<=[^\\d\\s]) (${unit}) (\\d{1,3})(?=$| \\d)`, ' $2$1'],
    // "可乐：330ml 5箱，500ml 3箱"
    [`(?<=[${HAN}]) ?: ?(?=\\d[\\d.]* ?(?:${MEASURES}) ?${count})`, ' '],
    // "可乐330ml，5", "库存3，订5"
    [String.raw`(?<=[^\s\d]) ?, ?(?=\d{1,2} ?(?:$|[,;。](?! ?\d)))|, ?(?=[订要补] ?\d{1,2} ?(?:$|[,;。]))`, ' '],
    // "纸杯50个一包的来10包"
    [`${count}一${unit}的[来要拿送]?(?=${count})`, ' '],
    // "可乐5箱(500ml)"
    [`(?<=${unit} ?)\\([要是]?(\\d[\\d.]* ?(?:${MEASURES}))[的装]?\\)`, ',$1,'],
    // "5箱(百事，送到后门)"
    [String.raw`(?<=${unit} ?\([^()\n\d]{0,20})[,;。、](?=[^()\n\d]{0,20}\))`, ' '],
    // "5箱(总店3箱，分店2箱)"
    [String.raw`(?<=${unit} ?)\([^()\n]*[,;。、][^()\n]*\)`, ''],
    // "5箱 2、雪碧"
    [String.raw`(?<=${unit}) ?\d{1,2} ?[.、)](?=[^\d\s])`, '\n'],
  ]
  // "可乐5,200袋大米" are two goods, and "5,6箱" is one count.
  const thousands = new RegExp(String.raw`(?<![\d.,])[1-9]\d{0,2}(?:,\d{3})+(?= ?${unit}(?![a-z${HAN}])|$)`, 'gim')
  const comma = (sign: string) => String.raw`(?<!(?<![\d.]|\d ?×)\d{1,2})${sign}|${sign}(?! ?\d{1,2} ?${unit})`
  const named = [PLACE, anyOf(names)].filter(Boolean).join('|')
  const separators = [
    `[;。!]|(?<=\\?)|(?<=[${HAN}])\\.+|(?=然后)|${comma(',')}`,
    '(?<=先不[要用送拿]了?|不[要用送拿]了) ', // "先不要了 等我电话"
    `(?<=了) ?(?=再[来要拿送加订][${HAN}]{2})`, // "可乐5箱收到了再来绿茶2箱"
    `(?<=${count})(?<!${named}) ?\\(?(?=[→⇢]|还有|另外|再)`, // "可乐5箱再来3箱雪碧"
    String.raw`(?<=${unit}) (?=\d[\d.]* ?[元块]一)`, // "可乐330ml 5箱 45元一箱"
    // "可乐5箱 多少钱", but "1箱 多少钱" asks for the price.
    `(?<=${unit}) ?(?=(?:[一总]?共|算[一下]*)是?多少)|(?<=(?<![一1] ?)${unit}) (?=${letter}*?多少钱)`,
    // "可乐5箱 不用发票", "可乐5箱 雪碧大概3箱"
    `(?<=${unit}) (?=没有就[拿来]|几点|什么时候|退(?![热烧])[${HAN}]{2}|不[用要][^了]|${letter}{2,}?(?:⊖|${REFUSED}|大概|大约|差不多|最[多少]|至少|吗|能))`,
  ]
  const separator = new RegExp(separators.join('|'), 'i')
  const listing = new RegExp(comma('、'), 'i')
  return signs
    .reduce((text, [pattern, sign]) => text.replace(new RegExp(pattern!, 'gim'), sign!), plainOrder(order))
    .replace(thousands, (number) => number.replaceAll(',', ''))
    .split('\n')
    .flatMap((line) => {
      const sentences = line.split(separator).filter((sentence) => sentence.trim())
      return sentences.map((sentence, place) => {
        const [, sign = '', text = ''] = /^ *([→⇢]?)⊖?(.*)/.exec(sentence)!
        const parts = text.split(listing).map((part) => part.trim())
        return { parts, sign, isDoubtful: DOUBT.test(sentence), isLine: !place }
      })
    })
}
