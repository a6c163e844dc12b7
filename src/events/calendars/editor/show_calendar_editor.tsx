import type { Services } from '../../../app_state/services.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../../ui_common/feedback/toast_center.ts';
import type { CalendarCategory } from '../calendar_category.ts';
import type { NewCategoryWidgetProps } from './new_category_widget.ts';

type EditorOptions = Pick<NewCategoryWidgetProps, 'category' | 'subscribes' | 'name'>;

/**
 * Opens the form of a calendar. Gives the calendar as it was saved; null when the user turned away, or has deleted it.
 */
export async function showCalendarEditor(
  services: Services,
  { category, subscribes, name }: EditorOptions = {},
): Promise<CalendarCategory | null> {
  const title = category ? '编辑日历' : subscribes ? '通过网址订阅' : '新建空白日历';
  const { NewCategoryWidget } = await import('./new_category_widget.tsx');
  const saved = await services.get(presenterKey).showAdaptiveFormSheet<CalendarCategory>(
    title,
    close => (
      <NewCategoryWidget
        category={category}
        subscribes={subscribes}
        name={name}
        onSaved={close}
        onDeleted={() => close(null)}
        onCancel={() => close(null)}
      />
    ),
    // What was typed for a subscription is kept as a draft.
    { asksWhenTyped: !subscribes },
  );
  // The new subscription stands folded among the others.
  if (saved && subscribes) services.get(toastCenterKey).showSuccessToast(`已订阅「${saved.name}」`);
  return saved;
}
