import { useEffect } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import type { PlannedReminder } from '../../platform/reminders.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { backgroundRingingKey } from '../settings/background_ringing.ts';
import { RemindersHost } from './reminders_host.tsx';
import { ringingRemindersKey } from './ringing_reminders.ts';

export const screen: RegisteredScreen = {
  title: '响铃',
  views: {
    闹钟: () => <Sample alarms={[meeting]} />,
    三个闹钟: () => <Sample alarms={[longReminder, meeting, tickets]} />,
    通知: () => <Sample notices={[meeting]} />,
    错过的提醒: () => <Sample notices={[meeting, longReminder, tickets]} isMissed />,
    后台提醒: () => <Sample notices={[tickets]} isAsking />,
  },
};

const meeting: PlannedReminder = {
  id: 'meeting',
  time: 0,
  reading: DateTime.wall(2026, 6, 18, 7, 5).reading,
  title: '产品周会',
  body: '时间: 06-18 07:15  10分钟前 *\n地点: 三楼会议室',
  payload: '',
  isContinuous: true,
};
const tickets: PlannedReminder = { ...meeting, id: 'tickets', title: '买票', body: '' };
const longReminder: PlannedReminder = {
  ...meeting,
  id: 'long',
  title:
    '带孩子去自然博物馆看新开的恐龙特展并在附近吃午饭，再去买下周要用的文具，晚上和爷爷奶奶一起吃饭，顺便把借来的相册还给他们',
  body: `时间: 06-18 07:15  10分钟前 *
地点: 北京市西城区文津街 7 号自然博物馆南门广场，靠近游客服务中心和临时停车场的入口
备注: 门票、水壶、帽子、身份证、充电宝、雨伞`,
};

interface SampleProps {
  readonly alarms?: readonly PlannedReminder[];
  readonly notices?: readonly PlannedReminder[];
  readonly isMissed?: boolean;
  readonly isAsking?: boolean;
}

function Sample({ alarms = [], notices = [], isMissed = false, isAsking = false }: SampleProps) {
  const ringing = useService(ringingRemindersKey);
  const background = useService(backgroundRingingKey);
  useEffect(() => {
    ringing.alarms.value = alarms;
    ringing.notices.value = notices.map(reminder => ({ reminder, isMissed, since: 0 }));
    background.canStartAtLogIn = true;
    background.isAsking.value = isAsking;
  });
  return <RemindersHost />;
}
