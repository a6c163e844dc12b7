import { festivalDay, typedFestival } from './festival_days.ts';
import { number, numeral, unit } from './numerals.ts';
import { partOfDay } from './parts_of_day.ts';
import { markedTime, someTime } from './time_rules.ts';
import { someDays, someHours } from './units_of_time.ts';
import { later, together, week, weekdayCharacter } from './weekday_lists.ts';

const count = String.raw`(?:\d+|${numeral})`;
const someNumber = String.raw`[\d一二两三四五六七八九十]`;
const clock = String.raw`${number}[:点](?:半|\d\d)?`;
const hanCharacter = '[一-龥]';

/** What follows 初一 to 初三 where they are lunar days and not school years. */
const custom = '早上|[上中下]午|晚|去|回|拜|走|烧|吃[素斋]|上[香坟]|祭|[、和]?十五';

/**
 * Words that are no date of their own: they tell of the past, or look like a day, a time or a number by chance. Add one
 * when a title loses a part of it.
 */
const words = [
  // Times that are over (昨晚8点), and how long before or after something (提前10分钟).
  `(?:昨[天日晚夜]|(?<!${someNumber}|提)前[天晚]|(?<![早晚网线加路街楼车船])上+个?${week}(?:${weekdayCharacter}|末)?)(?:${partOfDay}?${clock}|${partOfDay})?`,
  `[去前]年(?:${number}月(?:${number}[日号]?)?)?`,
  `(?:提前|延[后迟]|(?<![推延])迟到)(?:${someHours}|${someDays})(?:${partOfDay}?${clock}|${partOfDay})?`,

  // Meals, shifts and greetings.
  '(?<![今明当每])晚(?:饭|餐|宴|会(?![议面见客])|班|课|托|训|辅|茶|婚|场(?![地所])|自习|高峰|安)',
  '早(?:饭|餐|午餐|茶|会(?![议面见客])|班|课|教|托|训|睡|鸟|产|恋|场(?![地所])|读|市|高峰|起|日|中?晚)|(?<![今明每])[早晚]点(?!钟|半)',
  '最[早晚]|[大小]夜(?!里)|夜(?:跑|宵|市|骑|钓|班|场|游|爬|生活)',
  '下午茶(?![馆叶庄杯几])|[上中下]午(?:饭(?![店馆局])|餐(?![厅馆饮桌]))|(?:[上中下]午|晚上)场(?![地所景合面])|(?:[早晚]上|[上中下]午)好(?![一-龥])|周末愉快',

  // 一起 of 下周一起吃饭, but not of 下周一起床.
  `(?<!从[下本这]*周)${together}`,
  // 一共 of 这周一共跑了多少.
  `(?<=${week})一共(?!进)`,
  // 一点 is a time only behind a day, a part of the day or nothing.
  `(?<=${hanCharacter})(?<![午上晨晚早里夜天日号末到至从一二三四五六十])一点|(?<![今明])[早晚]一点(?![半钟一二三四五])`,
  '(?<![午晨晚])一时|一点(?:[点儿小也都不没就红]|一点|资讯|灵感|东西|零食|水果|心意|建议)',
  `日(?:期|本|料)|三亚|(?<!${week})(?:五一|六一)(?!(?:当天|那天)?\\s*${someTime})`,

  // 后 of 以后 begins no 后天, 明 of 小明 no 明晚, 本 of 绘本 no 本周.
  '[前后]轮|前[男女]友|后花园|(?:[以然今之雨先落背随]|最(?!后一))后|[饭会课术产事餐赛节班学]后(?!天)|先天后天|[今明]后[天两]?',
  '[小李王张刘陈]明(?![天日儿])|[至当]今(?![天日儿])',
  `[记绘]本(?=${week})`,

  // Amounts for each week, month or year, and of these: 每周3次, 三周年, 每年生日.
  `每个?(?:${week}|[月年])(?!一次)${count}(?:次|趟|遍|天(?!气))`,
  `每个?${week}${weekdayCharacter}(?:篇|束|首|瓶|本书|部电影|个(?![人半税]))`,
  `(?:(?<![第后周期拜每隔统唯同单小老阿高初大研\\d])${someNumber}个?|[几半]个?|[整全]个)${week}(?:${weekdayCharacter}(?!后)|年)|(?<!${hanCharacter})[双单隔]周周?${weekdayCharacter}`,
  `每年(?:(?!除夕)${typedFestival}|过年|生日|${number}月(?!初|的?[第最]|${number}))`,
  // 第二个周六 and the like, where nobody knows of which month.
  `每年的?(?:第${count}|最后一)个?${week}${weekdayCharacter}`,
  `(?<![月度]的?)(?<!每.?)(?<![到至~-])(?:第${count}|最后一)(?:(?:个|${week}的?)?${week}${weekdayCharacter}|天${partOfDay}?|[^一二三四五六日天])?`,
  `每个?月(?:倒数|最后一个工作日|[上中下]旬|中)|工作日[历志程]|全天候`,

  // Numbers that belong to something else: 血糖5.6, 3号会议室, 2点建议.
  String.raw`\d+\.\d+(?<=(?:习题|作业|练习|版本|血糖|视力|价格|评分|[第图表])\s*[\d.]+)(?![\d.]|\s*(?:前|截止))`,
  '24小时(?!后)|(?<=[今明每][早晚])上(?:传|新|药|香|牌|户)',
  String.raw`(?:\d+[./])?${count}${unit}|\d\.5\s${unit}|(?<![\d/])(?:1/[23]|2/3)(?=[一-龥])|\d+[./]\d+[的万亿次版代星分]`,
  `${count}号(?:楼[上下]|车间|线路|公馆|会议室|教室|房间|宿舍|病房|车厢|车位|窗口|门口|码头|仓库|展[厅馆]|院子|座位|桌子|文件|电池|选手|种子|公路|球[衣员])`,
  `(?<=[买坐穿]|(?<!换)乘)${count}号(?!的)|(?:路|(?<!逛)街|[巷弄]|大道|胡同|[〕）)\\]])\\s*${count}号`,
  `${numeral}点${someNumber}[米万亿折度升斤吨元块毫厘公%]|${numeral}点[一二三四五六七八九](?![一-龥])|${count}点(?:${someNumber}(?:倍|包邮)|阵(?![容营地势])|式|积分|(?<![到至~-].{2,3})之间|钟方向)|两点论`,
  String.raw`(?<![午上晨晚早里天日号\d])${count}点(?:建议|意见|要求|说明|原因|想法|体会|感受|疑问|注意|心得|不足|经验|教训|收获|档(?!案)|桌游)|[两三四]点水`,
  String.raw`(?:比[例分]|[水配]比|兑水?|消毒液|取[餐件]码|配速|用时|时长|福音|诗篇|箴言|创世[记纪])\s*\d+:\d+`,
  String.raw`(?<=\d00米\s*|剪到)\d+:\d+|(?<!\d)\d{1,3}(?:[.:]\d+){2,}|(?<!\d)\d{1,3}(?:-\d+){2,}`,

  // Names of people and things.
  `(?<![年月历逢到至、和])初[一二三](?!${custom})`,
  '《[^》]*》|今天是|周一[鸣围]|周三多(?![一-龥])|周六福|周天[宇子宁]|零点乐队|[今明]日(?:头条|方舟|之星|说法|份)|明天会更好|每日(?:一[^次]|优鲜|坚果|经济)',
];

const after = '(?:[之以]后)?';
/** Dates whose numbers must stay whole: no count takes a part of them. */
const dates = [
  `${markedTime}${after}`,
  `(?:${later}个?)?${week}(?!${together}|一共(?!进))${weekdayCharacter}${after}|${later}个?(?:${week}末|月(?:[底末]|(?=[初\\d]|${numeral})))`,
  String.raw`\d+(?:[./-]\d+)+(?=\s*[（(]?${week}${weekdayCharacter})`,
  String.raw`(?:${number}|[正冬腊])月(?:\d{1,2}(?!\d)|[初廿]?${numeral})[日号]?${after}`,
  `(?:${number}号|\\d日)${after}|月[底末]|每(?:个?季度|双周)|全天|一?整天`,
  '后天|[今明][天日]|(?<![清声聪透])[今明每](?:晚|早(?:八(?![点个人时]))?(?!点(?!名)|[饭餐](?![店馆厅])))',
  `(?:${someHours}|${someDays})[之以]?后`,
  // A named group would make the whole pattern take twice as long.
  festivalDay.replace('?<festival>', '?:'),
];

/**
 * Finds all words and numbers that might be taken for a date, in one pass. Its only group holds those that may be one.
 */
export const ordinaryWords = new RegExp(`${words.join('|')}|(${dates.join('|')})`, 'g');
