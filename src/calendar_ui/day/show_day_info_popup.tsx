import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { fullDayText } from '../../calendar_core/days/date_texts.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';

export interface DayPopupOptions {
  /** Whether an empty day offers to create something. */
  readonly canCreate?: boolean;
}

/** Shows what is on a day, in a popup at its cell in a month. */
export async function showDayInfoPopup(
  services: Services,
  day: DateTime,
  cell: Anchor,
  { canCreate = true }: DayPopupOptions = {},
): Promise<void> {
  const { ShownDayEvents } = await import('./day_event_list.tsx');
  const { lunarDate, solarTerm, season } = services.get(dayLabelsKey).forDate(day);
  const date = fullDayText(day);
  const title = [date, lunarDate?.monthDayText, solarTerm || season].filter(Boolean).join(' ');
  const presenter = services.get(presenterKey);
  // A day that is pressed twice opens once.
  if (presenter.layers.some(({ open, content }) => open && 'title' in content && content.title === title))
    return;
  await presenter.showAdaptiveFormSheet<never>(
    title,
    () => <ShownDayEvents date={day} canCreate={canCreate} />,
    {
      anchor: cell,
      maxWidth: 320,
    },
  );
}
