import type { SpecialEventType } from '../../app_state/enumerations.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { courseCategoryId } from '../../courses/lessons_of_days/lesson_item.ts';
import { holidayCategoryId, solarTermCategoryId } from '../../events/range/builtin_day_key.ts';
import type { AgendaItem } from '../../events/range/item_source.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { byDeviceClock } from '../../events/series/utc_dates.ts';
import { describeRecurrenceRule } from '../../events/texts/repeat_text.ts';

const specialDayLabels: Readonly<Record<SpecialEventType, string | null>> = {
  none: null,
  anniversary: '纪念日',
  birthday: '生日',
  countdown: '倒数日',
};

const categoryLabels: ReadonlyMap<string, string> = new Map([
  ['default_category_birthday', '生日'],
  ['default_category_anniversary', '纪念日'],
  ['default_category_countdown', '倒数日'],
  [holidayCategoryId, '节日'],
  [solarTermCategoryId, '节气'],
  ['default_category_note', '便签'],
  ['default_category_record', '追踪'],
  [courseCategoryId, '课程'],
  ['private_cycle', '生理周期'],
]);

type LabelledEntry = Pick<ViewEntry, 'kind' | 'categoryId' | 'specialData'>;

/** The word for an item's kind, such as 待办. Null for an ordinary event. */
export function compactLabel({ kind, categoryId, specialData }: LabelledEntry): string | null {
  if (kind === 'todo') return '待办';
  return specialDayLabel(specialData) ?? categoryLabels.get(categoryId) ?? null;
}

/** The word for a birthday, anniversary or countdown. Null for all else. */
export function specialDayLabel(data: SpecialDateData | null): string | null {
  return specialDayLabels[data?.type ?? 'none'];
}

export function upcomingLabel(entry: LabelledEntry): string {
  return entry.categoryId === courseCategoryId ? '课程表' : (compactLabel(entry) ?? '日程');
}

/**
 * How often an item takes place or, where that goes without saying, what kind of item it is. `series` is the item as it
 * is stored.
 */
export function rowLabel(entry: ViewEntry, series: AgendaItem | null): string {
  const { kind, categoryId, specialData, description } = entry;
  const isCountdown = specialData?.type === 'countdown' || categoryId === 'default_category_countdown';
  if (kind === 'todo' || isCountdown || !compactLabel(entry)) return repeatLabel(series);
  return (categoryId === holidayCategoryId && description) || upcomingLabel(entry);
}

export function repeatLabel(series: AgendaItem | null): string {
  const dates = series && byDeviceClock(series);
  return dates?.recurrence ? describeRecurrenceRule(dates.recurrence, dates) : '单次';
}
