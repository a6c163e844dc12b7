import type { NamedTime } from './time_rules.ts';

/** Deeds that tell the part of the day where nobody names it: here the morning. Tickets have 24 hours: 2:30的火车. */
const inMorning =
  /起床|点(?:半|\d\d)?起(?:来|$)|晨[跑练读会]|日出|早[饭餐起读操]|早自习|:\d\d.*(?:火车|飞机|航班|起飞|发车)(?![站票])|(?:火车|飞机|航班)(?![站票]).*:\d\d/;
const startsEarly = /闹钟|叫醒|出发|出门|赶(?:飞机|火车|高铁)/;
/** Deeds of the morning alone. When their hour is over today, they mean tomorrow morning. */
const neverInEvening = /上学(?![期而科生])|抽血|空腹|早[班场市会]|赶早|批发市场/;
/** Journeys by a timetable: from six on, some begin in the morning and some in the evening. */
const byTimetable = /(?<!接)(?:高铁|火车|(?<!电)动车|飞机|航班)(?![站票])|起飞|发车/;
const toSchool = /校车(?!.*[回接])|到校(?!开|门|.*接)/;
const inEvening =
  /(?<!最)晚[饭餐宴会课班场托]|吃饭|聚餐|火锅|烧烤|喝酒|电影|(?<!下了?)夜班(?!.*下)|(?<!夜班.*)下班/;
const atNight = /晚自习|夜[宵跑市场]|睡觉|睡前|入睡|关店|打烊|收摊|(?<!午)睡$|[熄关]灯/;
/** Deeds that are in the evening when they repeat. Once, 周六8点写作业 is in the morning. */
const eachEvening = /新闻联播|看新闻|[写做导]作业|广场舞|加班|练琴|接(?:孩子|娃)(?!.*[去上])/;
const eachNight = /电视|追剧|(?<![狗猫].{0,3})洗澡|泡脚|面膜|讲.*故事|绘本(?![课馆])|哄|日记|关门/;

export function isDoneEarly(deed: string): boolean {
  return [inMorning, startsEarly, neverInEvening].some(deeds => deeds.test(deed));
}

/** Whether something is done by day only: 9点提醒我去银行, said in the evening, means tomorrow. */
export function isDoneByDay(deed: string): boolean {
  return (
    isDoneEarly(deed) ||
    /上[班课]|打卡|签到|[开有].{0,3}会|[例周]会|会议|面[试谈]|考试|体检|挂号|复诊|看牙|疫苗|银行|医院|学校|公司|[局所]$|物业|办[证理]|罚款|客户|寄|[送进交]货|买菜|做饭|[理剪]头?发|开[门店盘]|送(?:孩子|娃)|放学|下课|抢课/.test(
      deed,
    )
  );
}

/**
 * By how many hours a time is later than its number says, the likeliest first: nobody means the night by 3点. `now` is given
 * on the day itself, where the first one that is still to come is meant.
 */
export function hoursLater(
  { bareHour: hour, start }: NamedTime,
  deed: string,
  now: { readonly hour: number } | null,
  comesAgain = false,
): readonly (0 | 12)[] {
  if (hour === undefined || inMorning.test(deed)) return [0];
  const isAtNight = atNight.test(deed) || (comesAgain && hour < 12 && eachNight.test(deed));
  const isInEvening = inEvening.test(deed) || (comesAgain && eachEvening.test(deed));
  if (hour > 4 && (isAtNight || (hour < 9 && isInEvening))) return [12];
  if ((hour > 3 && neverInEvening.test(deed)) || (hour > 5 && toSchool.test(deed))) return [0];
  const isOnTimetable = hour > 5 && byTimetable.test(deed);
  // 明天6点20的高铁 leaves in the morning, as the ticket has it. Today it is the next 6点20: who is reminded too early misses
  // no train.
  if (isOnTimetable && start % 30 > 0 && !now) return [0];
  if (hour < 7) {
    const mayBeEarly = (now && now.hour < 5) || (hour > 3 && startsEarly.test(deed)) || isOnTimetable;
    return mayBeEarly ? [0, 12] : [12];
  }
  return hour === 7 || (hour === 8 && now && now.hour >= 12) ? [0, 12] : [0];
}
