/*
 * Shows the schedule check in the gallery with made-up events. Check fills a sample store from the
 * given titles and puts its services around the page, so the page works on the sample's events
 * instead of those of the gallery.
 */
import { useContext, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { withOwnEvents } from './sample_schedule.ts';
import { ScheduleAuditPage } from './schedule_audit_page.tsx';

export const screen: RegisteredScreen = {
  title: '日程检查',
  views: {
    // The empty title shows the substitute for a missing one.
    重复与冲突: () => <Check titles={['晨会', '牙医', '']} />,
    长标题: () => (
      <Check
        titles={[
          '跨部门 OKR 评审与下一季度资源安排讨论会，请各位提前准备好材料并准时参加'.repeat(2),
          'x'.repeat(80),
        ]}
      />
    ),
    没有问题: () => <Check titles={[]} />,
  },
};

const categories = ['default_category_work', 'default_category_personal', 'default_category_family'];

/** Each title stands in two calendars; the first returns daily. All of them clash. */
function Check({ titles }: { readonly titles: readonly string[] }) {
  const services = useContext(ServicesContext);
  // The initializer runs once per mount, so a redraw does not bring back events that were deleted
  // on the page.
  const [own] = useState(() => {
    const sample = withOwnEvents(services);
    const { today } = services.get(deviceKey).clock;
    sample.events.replaceAll(
      titles.flatMap((title, place) =>
        [0, 1].map(copy => {
          // The places give 9:00–11:00, 10:30–12:30 and, as minute 60 carries over, 12:00–14:00.
          // The first and third never meet, but the second joins them in one chain.
          const start = today.with({ hour: 9 + place, minute: 30 * place });
          return new CalendarEvent({
            ...{ title, start, end: start.with({ hour: start.hour + 2 }) },
            categoryId: categories[(place + copy) % categories.length],
            recurrence: place === 0 ? new RecurrenceRule({ frequency: 'daily' }) : null,
          });
        }),
      ),
    );
    return sample.services;
  });
  return (
    <ServicesContext value={own}>
      <main style={{ height: '100dvh', background: 'var(--cv-surface)' }}>
        <ScheduleAuditPage />
      </main>
    </ServicesContext>
  );
}
