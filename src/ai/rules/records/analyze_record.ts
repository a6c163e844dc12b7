import { isJsonObject, type JsonObject } from '../../../base/text/json_object.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { dayText, nearDateText } from '../../../calendar_core/days/date_texts.ts';
import { measuresState } from '../../../trackers/figures/measures_state.ts';
import { sentObject, sentObjects } from '../sent_data.ts';

interface Tracker {
  readonly name: string;
  readonly payload: JsonObject;
  readonly summary: JsonObject;
  readonly today: DateTime;
}

const answers = new Map<unknown, (tracker: Tracker) => string | undefined>([
  ['summarize', summarize],
  ['next_predict', predictNext],
  ['trend_analyze', analyzeTrend],
]);
/** Nobody reads more groups. */
const mostNamed = 5;

/** Says in words what the numbers of a tracker show. Advice takes a model. */
export function analyzeRecord(body: JsonObject): string | undefined {
  const today = DateTime.parse(String(body.localTime).slice(0, 10));
  const payload = sentObject(body.statsPayload);
  const { summary } = payload;
  if (!today || !isJsonObject(summary)) return undefined;
  return answers.get(body.action)?.({ name: `「${body.recordName}」`, payload, summary, today });
}

function summarize({ name, payload, summary, today }: Tracker): string {
  const { firstDate, totalRecords, recordDays, avgFrequencyDays, currentStreakDays } = summary;
  const { week, month } = sentObject(payload.frequencyComparison);
  const { totalValue, month: sums } = sentObject(payload.numericComparison);
  const types = sentObjects(payload.typeDistribution).map(({ type, count }) => `${type} ${count} 次`);
  const pace = Number(recordDays) > 1 ? `，平均 ${avgFrequencyDays} 天一次` : '';
  return withFacts(`${name}从${dateText(firstDate, today)}起共记录 **${totalRecords} 次**${pace}。`, [
    `近 7 天 ${sentObject(week).current} 次，再往前 7 天 ${sentObject(week).previous} 次`,
    `本月 ${sentObject(month).current} 次，上月 ${sentObject(month).previous} 次`,
    isAddedUp(name, totalValue) &&
      `合计 ${`${numberText(totalValue)} ${summary.unit}`.trim()}，其中本月 ${numberText(sentObject(sums).current)}，上月 ${numberText(sentObject(sums).previous)}`,
    Number(currentStreakDays) > 1 && `最近连续记录了 ${currentStreakDays} 天`,
    usualWeekdays(payload),
    types.length > 1 && `次数最多的类别：${types.slice(0, mostNamed).join('、')}`,
    ...groupsOf(payload).map(group => `${titleOf(group)}：${describeValues(group, today)}`),
  ]);
}

function predictNext({ name, payload, summary, today }: Tracker): string {
  const next = DateTime.parse(String(sentObject(payload.predictionHint).suggestedNextDate));
  const last = DateTime.parse(String(summary.lastDate));
  if (!next || !last || Number(summary.recordDays) < 2)
    return `${name}只有一天的记录，还看不出间隔。再记录几次，就能预测下一次了。`;
  const daysLate = today.daysSince(next);
  const urgency =
    daysLate > 0 ? `，已经过了 ${daysLate} 天，可以尽快安排` : daysLate === 0 ? '，就是今天' : '';
  return withFacts(`按平均间隔，下一次${name}在 **${dayText(next)}**${urgency}。`, [
    `上一次是 ${dayText(last)}，平均 ${summary.avgFrequencyDays} 天一次`,
    usualWeekdays(payload),
  ]);
}

function analyzeTrend({ name, payload, today }: Tracker): string | undefined {
  const groups = groupsOf(payload);
  if (groups.length === 0) return undefined;
  const records = sentObjects(payload.recentRecords);
  const months = sentObjects(payload.monthlyTrend).filter(({ value }) => Boolean(Number(value)));
  const parts = groups.map(group => {
    const values = records
      .filter(({ type = unnamed, unit }) => type === group.type && unit === group.unit)
      .map(({ value }) => Number(value));
    return withFacts(`**${titleOf(group)}**${describeTrend(values.reverse())}`, [
      describeValues(group, today),
      months.length > 1 &&
        isAddedUp(name, sentObject(payload.numericComparison).totalValue) &&
        `每月合计：${months.map(({ month, value }) => `${Number(String(month).slice(-2))}月 ${numberText(value)}`).join('、')}`,
    ]);
  });
  return parts.join('\n\n');
}

const unnamed = '未分类';

/** Groups of values of one kind, in one unit. */
function groupsOf(payload: JsonObject): readonly JsonObject[] {
  return sentObjects(payload.numericGroups).slice(0, mostNamed);
}

function titleOf({ type, unit }: JsonObject): string {
  const title = type === unnamed ? '数值' : type;
  return unit === '' ? `${title}` : `${title}（${unit}）`;
}

/** Whether the values have a sum: those that were weighed or measured have none. */
function isAddedUp(name: string, total: unknown): boolean {
  return typeof total === 'number' && !measuresState(name);
}

function describeValues(group: JsonObject, today: DateTime): string {
  const on = (record: unknown) => dateText(sentObject(record).date, today);
  const latest = `最近一次 ${numberText(group.latestValue)}`;
  if (group.minValue === group.maxValue)
    return Number(group.count) > 1 ? `每次都是 ${numberText(group.maxValue)}` : latest;
  return [
    `平均 ${numberText(group.avgValue)}`,
    `最高 ${numberText(group.maxValue)}（${on(group.maxRecord)}）`,
    `最低 ${numberText(group.minValue)}（${on(group.minRecord)}）`,
    latest,
  ].join('，');
}

/** Compares the later half with the earlier one, since single values go up and down. */
function describeTrend(values: readonly number[]): string {
  if (values.length < 4) return '近期记录不多，看不出明显的趋势。';
  const middle = Math.floor(values.length / 2);
  const [before, after] = [averageOf(values.slice(0, middle)), averageOf(values.slice(-middle))];
  const isSteady = Math.abs(after - before) <= (Math.max(...values) - Math.min(...values)) / 10;
  const direction = isSteady ? '大致平稳' : after > before ? '在上升' : '在下降';
  return `${direction}：最近 ${values.length} 次里，前一半平均 ${numberText(before)}，后一半平均 ${numberText(after)}。`;
}

function averageOf(values: readonly number[]): number {
  return values.reduce((sum, value) => sum + value, 0) / values.length;
}

/** Names the days of the week that stand out, if there are any. */
function usualWeekdays(payload: JsonObject): string | false {
  const days = sentObjects(payload.weekdayDistribution);
  const average = averageOf(days.map(({ count }) => Number(count)));
  const usual = days.filter(({ count }) => average >= 1 && Number(count) >= average * 1.5);
  return usual.length > 0 && `多在${usual.map(({ weekday }) => weekday).join('、')}记录`;
}

function withFacts(sentence: string, facts: readonly (string | false)[]): string {
  return [sentence, '', ...facts.filter(fact => fact !== false).map(fact => `- ${fact}`)].join('\n');
}

function dateText(date: unknown, today: DateTime): string {
  const day = DateTime.parse(String(date));
  return day ? nearDateText(day, today) : '';
}

function numberText(value: unknown): string {
  return String(Math.round(Number(value) * 100) / 100);
}
