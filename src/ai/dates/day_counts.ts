import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import type { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { countDays } from '../../tools/date_calc/count_days.ts';
import { unpublishedNote, WorkdayRules } from '../../tools/date_calc/workday_rules.ts';
import { parseAiDate } from './tool_dates.ts';

/** Counts the kinds of days in a range. The service may send a result of this form, too. */
export function countWorkdaysLocal(table: StatutoryDayTable, range: unknown): JsonObject {
  const { start: from, end: to } = isJsonObject(range) ? range : {};
  if (!from || !to) throw new FormatError('无法解析日期范围');
  const [start, end] = [parseAiDate(from), parseAiDate(to)];
  if (!start || !end) throw new FormatError('日期格式错误');
  const counts = countDays(new WorkdayRules(table, true), start, end, 'both');
  return {
    workday_count: counts.workdays,
    weekend_count: counts.weekendDays,
    holiday_count: counts.holidayDays,
    makeup_workday_count: counts.makeupDays,
    total_days: counts.totalDays,
    isUnpublished: counts.isUnpublished,
  };
}

const labels = {
  workday_count: '工作日',
  weekend_count: '普通周末',
  holiday_count: '法定节假日',
  makeup_workday_count: '调休上班日',
  total_days: '总计',
};

export function dayCountsText(counts: JsonObject): string {
  const lines = Object.entries(labels)
    .filter(([key]) => counts[key] != null)
    .map(([key, label]) => `${label}：${counts[key]} 天`);
  if (counts.isUnpublished === true) lines.push(`（${unpublishedNote}）`);
  return ['统计结果：', ...lines].join('\n');
}
