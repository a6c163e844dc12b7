/*
 * Shows the reminder views in the gallery, each with made-up reminders. A view hands its lists to
 * Sample, which writes them straight into the shared ringing and background services, and
 * RemindersHost then draws them as it does in the app. Times in the samples count from the moment
 * of ringing and become real times only in Sample.
 */
import { useEffect } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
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
    三个闹钟: () => <Sample alarms={[longReminder, meeting, birthday]} />,
    通知: () => <Sample notices={[meeting]} />,
    错过的提醒: () => <Sample notices={[meeting, longReminder, birthday]} isMissed />,
    后台提醒: () => <Sample notices={[birthday]} isAsking />,
    没有网络: () => <Sample notices={[birthday]} waitsFor="network" />,
    // Has no notices, so that the card about the network stands alone, with the text that asks to
    // open the app again.
    没有网络的iPhone: () => <Sample waitsFor="start" />,
  },
};

const hour = 3_600_000;

/** A reminder that rings ten minutes before its event; with `day`, so many days before one that lasts all day. */
function sample(title: string, body = '', day?: number): PlannedReminder {
  // Counted from the ringing at 0: `hour / 6` is 600,000 ms, ten minutes. With `day` 7 it is seven
  // days more, 605,400,000 ms.
  const begin = { time: (day ?? 0) * 24 * hour + hour / 6, reading: null, isAllDay: day !== undefined };
  return {
    id: title,
    time: 0,
    reading: null,
    begin: { ...begin, length: hour },
    title,
    body,
    payload: title,
    isContinuous: true,
  };
}

/**
 * The title also serves as id and payload, so samples shown together need different titles.
 */
const meeting = sample('产品周会', '三楼会议室');
const birthday = sample('妈妈56岁生日', '', 7);
const longReminder = sample(
  '带孩子去自然博物馆看新开的恐龙特展并在附近吃午饭，再去买下周要用的文具，晚上和爷爷奶奶一起吃饭，顺便把借来的相册还给他们',
  '北京市西城区文津街 7 号自然博物馆南门广场，靠近游客服务中心和临时停车场的入口',
);

interface SampleProps {
  readonly alarms?: readonly PlannedReminder[];
  readonly notices?: readonly PlannedReminder[];
  readonly isMissed?: boolean;
  readonly isAsking?: boolean;
  readonly waitsFor?: 'network' | 'start';
}

function Sample({ alarms = [], notices = [], isMissed = false, isAsking = false, waitsFor }: SampleProps) {
  const ringing = useService(ringingRemindersKey);
  const background = useService(backgroundRingingKey);
  const { clock } = useService(deviceKey);
  // Without a dependency list this runs after each render of Sample, so a view also overwrites
  // what an earlier one left in the services.
  useEffect(() => {
    // Rounded up to five minutes, to show even times: at 10:02 the reminder rings at 10:05 and the
    // meeting begins at 10:15.
    const now = Math.ceil(clock.instant / (hour / 12)) * (hour / 12);
    const due = ({ begin, ...reminder }: PlannedReminder) => ({
      ...reminder,
      time: now,
      begin: begin && { ...begin, time: now + begin.time },
    });
    ringing.alarms.value = alarms.map(due);
    ringing.notices.value = notices.map(reminder => ({ reminder: due(reminder), isMissed, since: 0 }));
    background.canStartAtLogIn = true;
    background.isAsking.value = isAsking;
    background.waitsFor.value = waitsFor ?? null;
  });
  return <RemindersHost />;
}
