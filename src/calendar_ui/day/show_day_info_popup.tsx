import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { fullDayText } from '../../calendar_core/days/date_texts.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { categoryFilterKey } from '../../events/calendars/category_filter.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { DayEventList } from './day_event_list.tsx';

/** What is on a day, at its cell in a month. */
export async function showDayInfoPopup(services: Services, day: DateTime, cell: Anchor): Promise<void> {
  const { lunarDate, solarTerm, season } = services.get(dayLabelsKey).forDate(day);
  const date = fullDayText(day);
  const title = [date, lunarDate?.monthDayText, solarTerm || season].filter(Boolean).join(' ');
  const presenter = services.get(presenterKey);
  // Pressed twice, it opens once.
  if (presenter.layers.some(({ open, content }) => open && 'title' in content && content.title === title))
    return;
  await presenter.showAdaptiveFormSheet<never>(title, () => <PopupContent date={day} />, {
    anchor: cell,
    maxWidth: 320,
  });
}

function PopupContent({ date }: { readonly date: DateTime }) {
  const categoryIds = useNotifier(useService(categoryFilterKey));
  return <DayEventList date={date} categoryIds={categoryIds} />;
}
