/*
 * Shows the almanac of one day inside a widget, with buttons to its details and to the search for
 * good days. An offset from today selects the day, and the date made from it feeds the badges, the
 * panel and the targets of the buttons, so they all speak of the same day. The panel itself is
 * loaded on demand.
 */
import { useContext } from 'react';
import { DateTime } from '../../../../base/time/date_time.ts';
import { dayLabelsKey } from '../../../../calendar_core/festivals/day_labels.ts';
import { almanacBadges } from '../../../../tools/almanac/overview_almanac_card.ts';
import { useClockTime } from '../../../../tools/clocks/use_clock_time.tsx';
import { fetchedPage } from '../../../../ui_common/pages/fetched_page.tsx';
import { useService } from '../../../../ui_common/state/services_context.tsx';
import { OpenContext, Press } from '../parts/press.tsx';
import { useTurns } from '../parts/use_turns.tsx';
import type { WidgetProps } from '../widget_content.ts';
import styles from './almanac_widget.module.css';

/** Fetched later: it brings the table of the almanac, for which no other widget has to wait. */
const AlmanacPanel = fetchedPage(
  async () => (await import('../../../../tools/almanac/almanac_panel.tsx')).AlmanacPanel,
);

/** 老黄历 */
export function AlmanacWidget({ content: { today }, size }: WidgetProps<'almanac'>) {
  const [turns, setTurns] = useTurns(today);
  // Null in previews, where there is nothing to open.
  const open = useContext(OpenContext);
  const labels = useService(dayLabelsKey);
  const date = DateTime.ofEpochDay(today + turns);
  // While there is no clock time to read, the shown date stands in, so the panel always gets a
  // value for `now`.
  const now = useClockTime(true, false)?.toDeviceTime() ?? date;
  // Leads to the same target as the button 黄历详情, for the action that the panel draws itself.
  const showDay = () => open?.({ type: 'huangli', day: date.epochDay });
  return (
    <div className={styles.column}>
      <header className={styles.head}>
        <span className={styles.title}>老黄历</span>
        <Press target={{ type: 'huangli', day: date.epochDay }} className={styles.pill}>
          黄历详情
        </Press>
        <Press target={{ type: 'auspicious', day: date.epochDay }} className={styles.pill}>
          择吉日
        </Press>
      </header>
      <div className={styles.panel}>
        <AlmanacPanel
          {...{ date, now, size }}
          showHeader={false}
          badges={almanacBadges(labels.forDate(date))}
          actions={
            open && {
              // These steps replace the offset, and the date follows on the next render. In
              // previews `open` is null, so the panel gets no actions at all.
              onPrevious: () => setTurns(turns - 1),
              onNext: () => setTurns(turns + 1),
              onOpenFullActivities: showDay,
            }
          }
        />
      </div>
    </div>
  );
}
