import { DateTime } from '../../base/time/date_time.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import { SampleCalendar } from '../../month_grid/grid/samples/sample_calendar.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { LeavePlanCard } from './leave_plan_card.tsx';
import { planLeaveAroundHoliday } from './plan_leave_around_holiday.ts';

const { wall } = DateTime;

export const screen: RegisteredScreen = {
  title: '拼假攻略',
  views: {
    两个方案: () => <Sample holiday="劳动节" hint={wall(2027, 5, 1)} />,
    跨月: () => <Sample holiday="春节" hint={wall(2027, 2, 6)} />,
    跨年: () => <Sample holiday="元旦" hint={wall(2027)} />,
    没有方案: () => <Sample holiday="国庆节" hint={wall(2027, 10)} budget={1} />,
    许多方案: () => <Sample holiday="端午节" hint={wall(2027, 6, 9)} budget={30} />,
  },
};

interface SampleProps {
  readonly holiday: string;
  readonly hint: DateTime;
  readonly budget?: number;
}

function Sample({ holiday, hint, budget = 5 }: SampleProps) {
  const plan = planLeaveAroundHoliday(new StatutoryDayTable(), hint, holiday, budget);
  return (
    <SampleCalendar today={wall(2027, 1, 6)}>
      <main style={{ maxWidth: 450, padding: 12 }}>
        {typeof plan !== 'string' && <LeavePlanCard plan={plan} />}
      </main>
    </SampleCalendar>
  );
}
