import { type ReactNode, useContext, useState } from 'react';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { AnniversaryMilestones, milestoneDays } from '../../events/special_days/anniversary_milestones.ts';
import { formDraftsKey } from '../../form_parts/drafts/form_drafts.ts';
import { SampleCalendar } from '../../month_grid/grid/samples/sample_calendar.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { newSpecialDay } from '../form/special_day_event.ts';
import type { SpecialDayFields } from '../form/special_day_fields.ts';
import type { SpecialDayKind } from '../form/special_day_kind.ts';
import { SpecialDayPage } from './detail/special_day_page.tsx';
import { SpecialDaysPage } from './list/special_days_page.tsx';

const today = DateTime.wall(2026, 12, 30);

interface SampleDay extends Partial<Omit<SpecialDayFields, 'date'>> {
  readonly star?: boolean;
  readonly id?: string;
}

function sample(
  kind: SpecialDayKind,
  [year, month, day]: readonly [year: number, month: number, day: number],
  { star = false, id, ...fields }: SampleDay,
  isLunar = false,
): readonly CalendarEvent[] {
  const date = { year, month, day, isLunar, isLeapMonth: false };
  const event = newSpecialDay(kind, { ...fields, date }, today);
  return event ? [event.copyWith({ star, id })] : [];
}

const longName = '住在呼和浩特的大舅家最小的那位表妹的女儿（小名叫糖糖）';
const love = new AnniversaryMilestones({
  enabled: true,
  includeStart: true,
  nodes: [100, 520, 999, 1000, 1314].map(days => milestoneDays(days, days === 1000 ? '千日' : '')),
});

const events = [
  ...sample('birthday', [1989, 12, 24], { id: 'lin', name: '小林' }, true),
  ...sample('birthday', [0, 12, 30], { id: 'grandmother', name: '姥姥', star: true }, true),
  ...sample('birthday', [1960, 1, 12], { name: '爸爸' }),
  ...sample('birthday', [1996, 12, 30], { id: 'today', name: '阿哲', coverKey: 'birthday_starlight' }),
  ...sample('birthday', [2019, 6, 1], { id: 'long', name: longName }),
  ...sample('birthday', [0, 2, 29], { name: '王五' }),
  ...sample('anniversary', [2024, 4, 20], { id: 'trip', name: '旅行 · 云南', milestones: love }),
  ...sample('anniversary', [2014, 10, 18], { id: 'wedding', name: '结婚', star: true }),
  ...sample('anniversary', [2020, 9, 3], { name: '第一次全家旅行' }, true),
  ...sample('anniversary', [2027, 5, 1], { name: '新店开业' }),
  ...sample('countdown', [2027, 6, 7], { id: 'exam', name: '高考' }),
  ...sample('countdown', [2026, 12, 8], { name: '大雪' }, true),
  ...sample('countdown', [1990, 1, 1], { name: '到这座城市' }),
  ...sample('countdown', [2026, 12, 30], { name: '提交年度总结' }),
];

export const screen: RegisteredScreen = {
  title: '生日、纪念日、倒数日',
  views: {
    生日: () => <Sample draw={<SpecialDaysPage kind="birthday" isTab />} />,
    纪念日: () => <Sample draw={<SpecialDaysPage kind="anniversary" isTab />} />,
    倒数日: () => <Sample draw={<SpecialDaysPage kind="countdown" isTab />} />,
    没有: () => <Sample events={[]} draw={<SpecialDaysPage kind="birthday" isTab />} />,
    ...Object.fromEntries(
      ['lin', 'grandmother', 'today', 'long', 'trip', 'wedding', 'exam'].map(id => [
        `详情 ${id}`,
        () => <Sample draw={<SpecialDayPage input={id} />} />,
      ]),
    ),
  },
};

interface SampleProps {
  readonly events?: readonly CalendarEvent[];
  readonly draw: ReactNode;
}

function Sample({ events: shown = events, draw }: SampleProps) {
  const app = useContext(ServicesContext);
  return (
    <SampleCalendar today={today} events={shown}>
      <WithApp app={app}>
        <main style={{ height: '100dvh', overflow: 'auto' }}>{draw}</main>
      </WithApp>
    </SampleCalendar>
  );
}

/** Gives a view the services for what the user can do there. */
function WithApp({ app, children }: { readonly app: Services; readonly children: ReactNode }) {
  const services = useContext(ServicesContext);
  useState(() =>
    services
      .provide(recurrenceExpanderKey, app.get(recurrenceExpanderKey))
      .provide(calendarAccountManagerKey, app.get(calendarAccountManagerKey))
      .provide(formDraftsKey, app.get(formDraftsKey))
      .provide(presenterKey, app.get(presenterKey))
      .provide(toastCenterKey, app.get(toastCenterKey))
      .provide(pageOpenerKey, app.get(pageOpenerKey)),
  );
  return children;
}
