import { useContext } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { showDatePickerForStyle } from '../../month_grid/pickers/show_date_picker_for_style.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { ActivityActions } from './activity_rows.tsx';
import { AlmanacPanel } from './almanac_panel.tsx';
import { type AlmanacCardSize, almanacBadges, almanacCardOptions } from './overview_almanac_card.ts';

interface OverviewAlmanacCardProps extends ActivityActions {
  readonly date: DateTime;
  readonly now: DateTime;
  readonly size: AlmanacCardSize;
  /** The options as the card stores them. */
  readonly options: Readonly<Record<string, unknown>>;
  readonly onDateChange: (date: DateTime) => void;
  /** Room that is kept free at the right of the header, in pixels. */
  readonly extraInset?: number;
  /** Whether the card is as high as it needs, instead of filling its parent. */
  readonly isUnbounded?: boolean;
}

/** 老黄历 as a card of an overview. */
export function OverviewAlmanacCard({
  date,
  now,
  size,
  options,
  onDateChange,
  onOpenFullActivities,
  onSearchActivity,
  ...room
}: OverviewAlmanacCardProps) {
  const services = useContext(ServicesContext);
  return (
    <AlmanacPanel
      {...room}
      {...almanacCardOptions(options, size)}
      {...{ date, now, size }}
      showHeader={false}
      compactMedium
      badges={almanacBadges(services.get(dayLabelsKey).forDate(date))}
      actions={{
        onPrevious: () => onDateChange(date.date.addDays(-1)),
        onNext: () => onDateChange(date.date.addDays(1)),
        async onPickDate(anchor) {
          const picked = await showDatePickerForStyle(services.get(presenterKey), date, anchor);
          if (picked) onDateChange(picked);
        },
        onOpenFullActivities,
        onSearchActivity,
      }}
    />
  );
}
