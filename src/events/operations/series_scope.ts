import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import { dateText, nearDateText } from '../../calendar_core/days/date_texts.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import { type Presenter, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { scopeOf } from '../series/change_occurrence.ts';
import { daysOfSeries } from '../series/series_days.ts';
import type { SeriesScope } from '../series/series_item.ts';
import { describeRecurrenceRule } from '../texts/repeat_text.ts';

interface ScopeQuestion {
  readonly action?: string | undefined;
  /** Whether the repeat itself has changed: then no single day can be meant. */
  readonly hasNewRepeat?: boolean | undefined;
  /**
   * The series as it is stored. The question names its days, since what was changed from a day on is a series of its
   * own.
   */
  readonly series?: RepeatingItem | undefined;
  /** Off where nobody here can end the series before a day. */
  readonly canCut?: boolean | undefined;
}

/** Asks which days of a series are meant. Null: the user turned away. The label is that of the item: 日程, 待办. */
export function chooseSeriesScope(
  services: Services,
  kindLabel: string,
  { action = '编辑', hasNewRepeat = false, series, canCut = true }: ScopeQuestion = {},
): Promise<SeriesScope | null> {
  const single = { value: 'single', label: `仅${action}当前${kindLabel}` } as const;
  return services.get(presenterKey).showChoiceDialog<SeriesScope>({
    title: `${action}循环${kindLabel}`,
    message: series && daysOfStretch(services, series),
    choices: [
      ...(hasNewRepeat ? [] : [single]),
      ...(canCut ? [{ value: 'future', label: `${action}当前及以后所有${kindLabel}` } as const] : []),
      { value: 'all', label: `${action}整个系列` },
    ],
  });
}

/** The days of a series in words: 每周四，3月4日至8月26日 */
function daysOfStretch(services: Services, series: RepeatingItem): string | undefined {
  const { start, recurrence: rule } = series;
  if (!start || !rule) return undefined;
  const { today } = services.get(deviceKey).clock;
  const hasEnd = rule.until !== null || rule.count !== null;
  const end = DateTime.wall(lastCalendarYear, 12, 31);
  const last = hasEnd && daysOfSeries(services.get(recurrenceExpanderKey), series, start, end).at(-1);
  const rhythm = describeRecurrenceRule(rule.copyWith({ until: null, count: null }), series);
  // Behind a first day with its year, a last day without one would seem to be in the same year.
  const lastText = last && (last.year === start.year ? nearDateText(last, today) : dateText(last));
  return `${rhythm}，${nearDateText(start, today)}${lastText ? `至${lastText}` : '起'}`;
}

interface Deletion {
  /** Title of the event or todo. */
  readonly title: string;
  readonly kindLabel: string;
  /** Which days of a series the user has chosen. */
  readonly scope?: SeriesScope | undefined;
}

interface DeletedDay extends Omit<Deletion, 'scope'> {
  /** The item as it is stored. */
  readonly series: RepeatingItem;
  /** The day that the user sees. */
  readonly date: DateTime;
  /** Whether it is one day of a series for which there is no rule here. */
  readonly isSingleDay?: boolean;
}

/** Asks which days of an item are to go, and whether they really are. Null: the user turned away. */
export async function chooseDeletionScope(
  services: Services,
  { series, date, isSingleDay = false, ...deletion }: DeletedDay,
): Promise<SeriesScope | null> {
  const presenter = services.get(presenterKey);
  // Should the item repeat by the time it is deleted, its other days were never spoken of.
  if (!series.recurrence && !isSingleDay)
    return (await confirmItemDeletion(presenter, deletion)) ? 'single' : null;
  const question = { action: '删除', series, canCut: !isSingleDay };
  const scope = await chooseSeriesScope(services, deletion.kindLabel, question);
  if (!scope) return null;
  const meant = isSingleDay ? scope : scopeOf(series, date, scope);
  return (await confirmItemDeletion(presenter, { ...deletion, scope: meant })) ? scope : null;
}

export function confirmItemDeletion(presenter: Presenter, deletion: Deletion): Promise<boolean> {
  const title = deletion.scope ? '确认删除' : `删除${deletion.kindLabel}`;
  return presenter.showDeleteConfirmDialog(deleteConfirmationMessage(deletion), title);
}

function deleteConfirmationMessage({ title, kindLabel, scope }: Deletion): string {
  const name = `「${title.trim() || '无标题'}」`;
  const ending = '此操作不可撤销。';
  switch (scope) {
    case 'single':
      return `确定删除当前${kindLabel}${name}吗？`;
    case 'future':
      return `确定删除当前及以后所有${kindLabel}${name}吗？${ending}`;
    case 'all':
      return `确定删除整个系列${name}吗？${ending}`;
    default:
      return `确定删除${kindLabel}${name}吗？${ending}`;
  }
}
