/*
 * Shows the festival pages and the festival form as samples, on a fixed day. The views of pages
 * are wrapped in Sample, which sets up a sample calendar and, inside it, services with a festival
 * manager of their own. The views of the form go through Opened instead, which looks up the
 * festival in the services around it and opens the dialog on them.
 */
import { type ReactNode, useContext, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { noEffects } from '../../app_state/effects.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { HolidayItem } from '../../calendar_core/festivals/holiday_item.ts';
import { HolidayManager, holidayManagerKey } from '../../calendar_core/festivals/holiday_manager.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { showFormDialog } from '../../form_parts/drafts/show_form_dialog.tsx';
import { OpenedSample } from '../../form_parts/opened_sample.tsx';
import { SampleCalendar } from '../../month_grid/grid/samples/sample_calendar.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { tapFeedbackKey } from '../../ui_common/feedback/tap_feedback.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { HolidayFormState } from './editor/holiday_form.ts';
import { holidayDialog } from './editor/show_holiday_editor.tsx';
import { HolidayListPage } from './list/holiday_list_page.tsx';
import { HolidayOverviewPage, HolidayOverviewTab } from './overview/holiday_overview_page.tsx';

const today = DateTime.wall(2026, 9, 25);
const longName = '市第三棉纺织厂建厂纪念日暨离退休职工代表茶话会（含家属区重阳节慰问活动）';

export const screen: RegisteredScreen = {
  title: '节日节气',
  views: {
    节日: () => (
      <Sample>
        <HolidayOverviewTab />
      </Sample>
    ),
    节气: () => (
      <Sample>
        <HolidayOverviewPage input="solarTerms" />
      </Sample>
    ),
    节假日: () => (
      <Sample>
        <HolidayOverviewPage input="daysOff" />
      </Sample>
    ),
    没有公布: () => (
      <Sample day={DateTime.wall(2029, 1, 2)}>
        <HolidayOverviewPage input="daysOff" />
      </Sample>
    ),
    没有节日: () => (
      <Sample isEmpty>
        <HolidayOverviewTab />
      </Sample>
    ),
    管理: () => (
      <Sample>
        <HolidayListPage />
      </Sample>
    ),
    新节日: () => <Opened />,
    动态节日: () => <Opened name="母亲节" />,
    固定规则: () => <Opened name="复活节" />,
  },
};

interface SampleProps {
  readonly day?: DateTime;
  readonly isEmpty?: boolean;
  readonly children: ReactNode;
}

/**
 * The services are read here, outside SampleCalendar, and passed on as app, because WithHolidays
 * reads the same context again inside it. It needs both: app for the festivals and the dialogs,
 * the inner ones as the base to which it adds.
 */
function Sample({ day = today, children, ...sample }: SampleProps) {
  const app = useContext(ServicesContext);
  return (
    <SampleCalendar today={day}>
      <WithHolidays app={app} {...sample}>
        <main style={{ height: '100dvh', overflow: 'auto' }}>{children}</main>
      </WithHolidays>
    </SampleCalendar>
  );
}

function WithHolidays({ app, isEmpty = false, children }: SampleProps & { readonly app: Services }) {
  const services = useContext(ServicesContext);
  // The initializer keeps one manager and one set of services for as long as the component is
  // mounted. Built in the body, they would be new with each render, and a festival switched in the
  // sample would jump back.
  const [ownServices] = useState(() => {
    const manager = new HolidayManager(services.get(deviceKey).databases, noEffects);
    const { holidays } = app.get(holidayManagerKey);
    const added = new HolidayItem({ id: 900, name: longName, month: 10, day: 12, priority: 9, enable: true });
    // The manager gets the festivals of the app with the long name added to them. With isEmpty it
    // is left as it was created, for the view without festivals.
    if (!isEmpty) manager.replaceAll([...holidays, added]);
    return services
      .provide(holidayManagerKey, manager)
      .provide(formDraftsKey, app.get(formDraftsKey))
      .provide(statutoryDayTableKey, app.get(statutoryDayTableKey))
      .provide(presenterKey, app.get(presenterKey))
      .provide(toastCenterKey, app.get(toastCenterKey))
      .provide(tapFeedbackKey, app.get(tapFeedbackKey))
      .provide(pageOpenerKey, app.get(pageOpenerKey));
  });
  return <ServicesContext value={ownServices}>{children}</ServicesContext>;
}

function Opened({ name }: { readonly name?: string }) {
  const services = useContext(ServicesContext);
  // Without a name the search matches no named festival, so the id stays undefined and the form is
  // one for a new festival. A name that is not found ends the same way.
  const stored = services.get(holidayManagerKey).holidays.find(holiday => holiday.name === name);
  const form = new HolidayFormState(services, stored?.id);
  return <OpenedSample open={() => showFormDialog(services, holidayDialog(form))} />;
}
