import { readSpans } from '../words/named_spans.ts';
import type { Question } from './question.ts';

/** Activities of the almanac and what people call them. The first word of each is the one that the app knows. */
const activities: Readonly<Record<string, string>> = {
  搬家: '搬新家 搬房子 搬进新 搬到新 乔迁 入宅 移徙 入伙',
  结婚: '婚礼 嫁娶 领证 登记 办酒 娶亲 迎亲 办婚宴',
  订盟: '订婚 定亲 提亲',
  开业: '开张 开市 开店 开门营业',
  装修: '开工 动土 破土 动工',
  理发: '剪头发 剪头 剪发 剃头 烫头 染头 烫发 染发',
  祈福: '拜佛 上香 烧香 还愿',
  祭祀: '上坟 扫墓 祭祖',
  安床: '装床 换床',
  交易: '签合同 签约 做买卖',
  置产: '买房 买车 提车',
  赴任: '入职 上任',
  求医: '看病 做手术 手术',
  会亲友: '聚会 请客 见家长',
  入学: '上学',
  安葬: '下葬',
  栽种: '种树 种花',
  求嗣: '要孩子',
  沐浴: '',
  纳财: '',
  修造: '',
  上梁: '',
  安门: '',
  裁衣: '',
  出行: '旅游 出门 出远门 远行 自驾',
};
const wordsByActivity = Object.entries(activities).map(
  ([activity, words]) =>
    [activity, new RegExp([activity, ...words.split(' ').filter(Boolean)].join('|'))] as const,
);

export function almanacActivityIn(text: string): string | undefined {
  const [known] = wordsByActivity.find(([, words]) => words.test(text)) ?? [];
  return known;
}

export function wordsOfActivity(text: string): string | undefined {
  return wordsByActivity.map(([, words]) => words.exec(text)?.[0]).find(Boolean);
}

/** The activity that is asked about. One that is not listed keeps its own word, for which the app looks: 适合钓鱼吗. */
function activityAsked(text: string): string | undefined {
  const [, other] =
    /(?:适合|适不适合|宜不宜|宜|可以|能|不能)([一-龥]{2,4}?)(?:吗|么|嘛|不|的日子|[?,]|$)/.exec(text) ?? [];
  return almanacActivityIn(text) ?? (/什么|啥|哪/.test(other ?? '') ? undefined : other);
}

export function parseAlmanacQuery({ text, now }: Question): object {
  const date = readSpans(text, now.date)[0]?.first ?? now;
  const activity = activityAsked(text);
  return { target_date: date.formatDateKey(), ...(activity && { activity }) };
}

const usualSearch = 30;

export function parseAuspiciousDayQuery({ text, now }: Question): object | undefined {
  const activity = activityAsked(text);
  if (!activity) return undefined;
  const today = now.date;
  // A weekend to be found may be any within the time that is named: 下个月找个周末, 4月的周末. 下周末 is those two days.
  const isAnyWeekend = /[找挑选哪某].{0,2}周末|周末(?:里|中)?的?(?:哪|找|挑|选)/.test(text);
  const named = readSpans(text, today);
  const spans = named.filter(
    span => text.slice(span.start, span.end) !== '周末' || (named.length === 1 && !isAnyWeekend),
  );
  const first = spans[0]?.first ?? today;
  const last = spans.at(-1)?.last ?? today.addDays(usualSearch);
  return {
    activity,
    start_date: (first.isBefore(today) && !last.isBefore(today) ? today : first).formatDateKey(),
    end_date: last.formatDateKey(),
    weekend_only: /周末|双休/.test(text),
  };
}
