/*
 * Registers gallery views of the import sheet under sample events: a single one, five hundred, and
 * a few with long titles. Each view builds its own sheet state from the gallery's services.
 */
import { useContext, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { EventImportSheetState } from './event_import_sheet.ts';
import { EventImportSheet } from './event_import_sheet.tsx';

export const screen: RegisteredScreen = {
  title: '导入日程',
  views: {
    一条日程: () => <Preview count={1} />,
    // The two single-day rules make the sheet add its notice about them.
    五百条日程: () => <Preview count={500} singleDayRules={2} />,
    长标题: () => <Preview count={3} title={'跨部门评审与下一季度资源安排讨论会，'.repeat(5)} />,
  },
};

interface PreviewProps {
  readonly count: number;
  readonly singleDayRules?: number;
  readonly title?: string;
}

function Preview({ count, singleDayRules, title = '会议' }: PreviewProps) {
  const services = useContext(ServicesContext);
  // Built in the state initializer, so that rendering again keeps the same sheet.
  const [sheet] = useState(() => {
    const { today } = services.get(deviceKey).clock;
    const events = Array.from({ length: count }, (_, number) => {
      // Five events a day, two hours apart: number 7 falls on tomorrow at 12:00.
      const start = today.addDays(Math.floor(number / 5)).with({ hour: 8 + 2 * (number % 5) });
      return new CalendarEvent({ title: `${title} ${number + 1}`, start });
    });
    return new EventImportSheetState(services, events, { isFile: true, singleDayRules });
  });
  return (
    <main style={{ maxWidth: 568, margin: '0 auto', padding: 16 }}>
      <EventImportSheet sheet={sheet} onImported={() => {}} />
    </main>
  );
}
