import type { DateTime } from '../../base/time/date_time.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import { scopeOf } from '../series/change_occurrence.ts';
import type { SeriesScope } from '../series/series_item.ts';

interface ScopeQuestion {
  readonly action?: string | undefined;
  /** One day alone has no repeat that could be another one. */
  readonly hasNewRepeat?: boolean | undefined;
  /** Off where nobody here can end the series before a day. */
  readonly canCut?: boolean | undefined;
}

/** Asks which days of a series are meant. Null: the user turned away. The label is that of the item: 日程, 待办. */
export function chooseSeriesScope(
  presenter: Presenter,
  kindLabel: string,
  { action = '编辑', hasNewRepeat = false, canCut = true }: ScopeQuestion = {},
): Promise<SeriesScope | null> {
  const single = { value: 'single', label: `仅${action}当前${kindLabel}` } as const;
  return presenter.showChoiceDialog<SeriesScope>({
    title: `${action}循环${kindLabel}`,
    choices: [
      ...(hasNewRepeat ? [] : [single]),
      ...(canCut ? [{ value: 'future', label: `${action}当前及以后所有${kindLabel}` } as const] : []),
      { value: 'all', label: `${action}整个系列` },
    ],
  });
}

interface Deletion {
  /** Of the event or todo. */
  readonly title: string;
  readonly kindLabel: string;
  /** Of a series: what the user has chosen. */
  readonly scope?: SeriesScope | undefined;
}

interface DeletedDay extends Omit<Deletion, 'scope'> {
  /** As it is stored. */
  readonly series: RepeatingItem;
  /** The day that the user sees. */
  readonly date: DateTime;
  /** It is one of a series for which there is no rule here. */
  readonly isSingleDay?: boolean;
}

/** Asks which days of an item are to go, and whether they really are. Null: the user turned away. */
export async function chooseDeletionScope(
  presenter: Presenter,
  { series, date, isSingleDay = false, ...deletion }: DeletedDay,
): Promise<SeriesScope | null> {
  // Should it repeat by the time it is deleted, its other days were never spoken of.
  if (!series.recurrence && !isSingleDay)
    return (await confirmItemDeletion(presenter, deletion)) ? 'single' : null;
  const question = { action: '删除', canCut: !isSingleDay };
  const scope = await chooseSeriesScope(presenter, deletion.kindLabel, question);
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
