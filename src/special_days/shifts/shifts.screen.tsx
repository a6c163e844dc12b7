/*
 * Shows the shift calendar, the list of plans and the plan form with made-up plans, as views of
 * one gallery screen. Each view wraps its page in Sample, which sets up a sample calendar with a
 * fixed today and then, through WithPlans, a manager filled with the given plans. The pages below
 * find that manager through the services context.
 */
import { type ReactNode, useContext, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { noEffects } from '../../app_state/effects.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { ClockTime } from '../../base/time/clock_time.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { SampleCalendar } from '../../month_grid/grid/samples/sample_calendar.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { tapFeedbackKey } from '../../ui_common/feedback/tap_feedback.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { ShiftCalendarTab } from './calendar/shift_calendar_tab.tsx';
import { newShiftPlan } from './editor/new_shift_plan.ts';
import { ShiftPlanEditorPage } from './editor/shift_plan_editor_page.tsx';
import { ShiftPlanListPage } from './list/shift_plan_list_page.tsx';
import type { ShiftPlan } from './plan/shift_plan.ts';
import { ArrangeManager, arrangeManagerKey } from './store/arrange_manager.ts';

const today = DateTime.wall(2027, 1, 18);
const usual = newShiftPlan(DateTime.wall(2027, 1, 1));
/**
 * Three shifts of eight hours. The modulo carries the last one over midnight: 22 + 8 = 30 becomes
 * 6, and an end before the start counts as the next day.
 */
const times = [6, 14, 22].map(hour => ({
  start: new ClockTime(hour, 0),
  end: new ClockTime((hour + 8) % 24, 0),
}));
/**
 * The first plan is the enabled one and has two days set by hand. Kinds after the third find no
 * entry in times and keep their own. The second plan has long names for the plan and its kinds,
 * and ends on 24 January.
 */
const plans = [
  usual.copyWith({
    id: 2,
    enable: true,
    workList: usual.workList.map((kind, place) => kind.copyWith(times[place] ?? {})),
    dateWorkMap: new Map([
      ['20270118', 3],
      ['20270120', 5],
    ]),
  }),
  usual.copyWith({
    id: 1,
    name: '市第一人民医院急诊科护士站春节期间四班三运转临时排班（征求意见稿）',
    end: DateTime.wall(2027, 1, 24),
    workList: usual.workList.map(kind => kind.copyWith({ name: `急诊留观${kind.name}` })),
  }),
];

export const screen: RegisteredScreen = {
  title: '排班',
  views: {
    月历: () => (
      <Sample plans={plans}>
        <ShiftCalendarTab />
      </Sample>
    ),
    // Leaves out the first plan, so that the one with the long names is the only one.
    长名称: () => (
      <Sample plans={plans.slice(1)}>
        <ShiftCalendarTab />
      </Sample>
    ),
    没有排班: () => (
      <Sample plans={[]}>
        <ShiftCalendarTab />
      </Sample>
    ),
    管理: () => (
      <Sample plans={plans}>
        <ShiftPlanListPage />
      </Sample>
    ),
    // The input is the id of the first sample plan, so the form opens with that plan and not with
    // a new one.
    编辑: () => (
      <Sample plans={plans}>
        <ShiftPlanEditorPage input={2} />
      </Sample>
    ),
  },
};

interface SampleProps {
  readonly plans: readonly ShiftPlan[];
  readonly children: ReactNode;
}

/**
 * Takes the services from outside SampleCalendar and hands them down as app, because WithPlans
 * reads the context again beneath the calendar and may find other services there.
 */
function Sample({ plans: shown, children }: SampleProps) {
  const app = useContext(ServicesContext);
  return (
    <SampleCalendar today={today}>
      <WithPlans app={app} plans={shown}>
        <main style={{ height: '100dvh', overflow: 'auto' }}>{children}</main>
      </WithPlans>
    </SampleCalendar>
  );
}

/**
 * The initializer of useState runs once per mount, so the manager and its plans outlast further
 * renders, and a later change of the plans prop has no effect. Drafts, dialogs, toasts, tap
 * feedback and the page opener are taken from the outer app; whatever is not provided here comes
 * from the services around this component.
 */
function WithPlans({ app, plans: shown, children }: SampleProps & { readonly app: Services }) {
  const services = useContext(ServicesContext);
  const [ownServices] = useState(() => {
    const manager = new ArrangeManager(services.get(deviceKey).databases, noEffects);
    manager.replaceAll(shown);
    return services
      .provide(arrangeManagerKey, manager)
      .provide(formDraftsKey, app.get(formDraftsKey))
      .provide(presenterKey, app.get(presenterKey))
      .provide(toastCenterKey, app.get(toastCenterKey))
      .provide(tapFeedbackKey, app.get(tapFeedbackKey))
      .provide(pageOpenerKey, app.get(pageOpenerKey));
  });
  return <ServicesContext value={ownServices}>{children}</ServicesContext>;
}
