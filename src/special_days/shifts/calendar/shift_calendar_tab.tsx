import { TabHeader } from '../../../ui_common/pages/tab_header.tsx';
import { ManagePlansButton } from './manage_plans_button.tsx';
import { ShiftCalendarPage } from './shift_calendar_page.tsx';

/** 排班日历 as a tab, with a header of its own. */
export function ShiftCalendarTab() {
  return (
    <>
      <TabHeader title="排班日历">
        <ManagePlansButton />
      </TabHeader>
      <ShiftCalendarPage input={{}} />
    </>
  );
}
