import { DayPane } from '../../calendar_ui/page/day_pane.tsx';
import { useToday } from '../../ui_common/state/use_today.tsx';

/** What is on today, beside a page that has one side of a fold. */
export function TodayPane() {
  const today = useToday();
  return <DayPane day={today} today={today} categoryIds={undefined} />;
}
