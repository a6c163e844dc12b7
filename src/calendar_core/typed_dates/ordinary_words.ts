import { number, numeral } from './numerals.ts';
import { week, weekdayCharacter } from './weekday_lists.ts';

const count = String.raw`(?:\d+|${numeral})`;
const someNumber = String.raw`[\d一二两三四五六七八九十]`;
const partOfDay = '(?:凌晨|[早晚]上|[上中下]午|傍晚|夜里)';
const clock = String.raw`${number}(?::\d\d|点(?:半|[一三]刻|\d{1,2}分?)?)`;
const hanCharacter = '[一-龥]';

/**
 * Words that tell of the past, or hold a day, a time or a number of one by chance. Most of them are known to the
 * dictionary of the browser; here are those that it does not know, and the commonest. Add one when a title loses a part of
 * it.
 */
export const ordinaryWords = new RegExp(
  [
    // What is over, with its time.
    `(?:昨[天日晚夜]|(?<!${someNumber}|提)前[天晚]|上+个?${week}(?:${weekdayCharacter}|末)?)(?:${partOfDay}?${clock}|${partOfDay})?`,
    `[去前]年(?:${number}月(?:${number}[日号]?)?)?`,

    // Meals, shifts and greetings.
    '(?<![今明当每])晚(?:饭|餐|宴|会(?![议面见客])|班|课|自习|高峰|安)',
    '早(?:饭|餐|茶|会(?![议面见客])|班|课|读|市|高峰|起|日|晚)|(?<![今明每])[早晚]点(?!钟|半)',
    '下午茶|[上中下]午[饭餐场好]|晚上场|[早晚]上好|周末愉快',

    // 下周一起吃饭, but 下周一起床.
    '(?<!从[下本这]*周)一起(?![床飞草诉])',
    // As a time it follows a day, a part of it, or nothing.
    `(?<=${hanCharacter})(?<![午上晨晚早里夜天日号末到至从一二三四五六十])一点|(?<![今明天日一二三四五六])[早晚]一点|一点灵感`,
    `日(?:期|本|料)|三亚|(?<!${week})(?:五一|六一)`,

    // 以后 begins no 后天, 小明 no 明晚.
    '(?:[以然今之饭会雨课术产前先落背随事餐赛节]|最(?!后一))后|先天后天|[今明]后[天两]?',
    '[小李王张刘陈]明(?![天日儿])|[至当]今(?![天日儿])',

    // Counted by the day, the week or the year.
    `每个?(?:${week}|[月年天日])(?!一次)${count}(?:次|趟|遍|天(?!气))`,
    `(?:(?<![第后周期拜])${someNumber}|[几半整全])个?${week}(?:${weekdayCharacter}(?!后)|年)|[双单隔]周周?${weekdayCharacter}`,
    `每年(?:春节|过年|元宵|清明|端午|中秋|重阳|国庆|元旦|圣诞|劳动节|生日|${number}月(?!初|${number})|[春秋]分|[夏冬]至)`,
    `(?<!每.{0,3}月的?)(?:第${count}|最后一)(?:个?${week}${weekdayCharacter}|天${partOfDay}?|[^一二三四五六日天])?`,
    `每个?月(?:倒数|最后一个工作日)|(?:提前|延[后迟]|迟到)${count}(?:分钟|小时|天|周)|工作日[历志程]|全天候`,

    // Numbers of other things.
    `${count}(?:个(?!半|小时|月|星期|礼拜|周)|[人位名节件组桌杯斤元块米倍折度页楼层级轮期集季张本台套%]|家(?![长人庭里务])|公里|份(?!月))`,
    `${count}号(?:[线楼店门房厅馆桌位床院仓库柜口球车]|机(?![票场])|会议室|教室|文件|电池|选手|种子|公路|窗口)`,
    `${count}点${someNumber}+(?:[个倍米万亿折度升斤吨元块毫厘公%]|包邮)`,
    String.raw`(?<![午上晨晚早里天日号\d])${count}点(?:建议|意见|要求|说明|原因|想法|计划|体会|感受|思考|疑问|问题|补充|注意|提示|心得|经验|方向|档|水|游戏|桌游)`,
    String.raw`两点之间|比[例分]?\s*\d+:\d+|(?<!\d)\d{1,3}(?:[.:]\d+){2,}|(?<!\d)\d{1,3}(?:-\d+){2,}`,

    // Names.
    '周一[鸣围]|周六福|周天[宇子宁]|零点乐队|今日头条|明日方舟|明天会更好|每日一[^次]',
  ].join('|'),
  'g',
);
