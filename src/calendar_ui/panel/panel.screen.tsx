/*
 * Registers a gallery screen with item panels below one another. Up to three of them show entries
 * found among the coming days, and the last block shows the fixed texts of longInfo, which are
 * long enough to wrap.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { ItemPanel } from './item_panel.tsx';
import styles from './panel.screen.module.css';
import { PopupEventInfo } from './popup_event_info.tsx';

export const screen: RegisteredScreen = {
  title: '日程详情',
  views: {
    例子: () => <Examples />,
  },
};

function Examples() {
  const { today } = useService(deviceKey).clock;
  const entries = useService(agendaItemsKey).viewEntriesOfRange(today, today.addDays(20));
  const examples = [
    entries.find(({ kind, location }) => kind === 'event' && location),
    entries.find(({ kind }) => kind === 'todo'),
    entries.find(({ specialData }) => specialData?.type === 'birthday'),
  ].filter((entry): entry is ViewEntry => entry !== undefined);
  return (
    <main className={styles.page}>
      {examples.map(entry => (
        <section key={entry.id}>
          <ItemPanel item={entry} onClose={() => {}} />
        </section>
      ))}
      <section>
        <PopupEventInfo info={longInfo} item={{ id: '', kind: 'event', categoryId: '' }} onCopy={() => {}} />
      </section>
    </main>
  );
}

/**
 * Goes straight to PopupEventInfo, since ItemPanel would look for a stored item. The parts agree
 * with each other: 1 to 3 October makes a dayCount of 3, and isReadOnly brings the lock into the
 * calendar row.
 */
const longInfo = {
  title:
    '带孩子去自然博物馆看新开的恐龙特展并在附近吃午饭，再去买下周要用的文具，晚上和爷爷奶奶一起吃饭，顺便把借来的相册还给他们，别忘了带上生日蛋糕',
  color: 0xfffb8c00,
  time: '2027年10月1日 周五 09:00 - 2027年10月3日 周日 21:00',
  dayCount: 3,
  repeats: '每年10月第1个周五，共10次，智能跳过休息日',
  reminders: '准点提醒、15分钟前、1小时前、1天前、提前2天中午12点',
  description: `门票已经在网上预约：https://museum.example.com/tickets/2027/10/01?code=ABCDEFGHIJKLMNOP
集合地点在南门，停车场入口在东侧。
${'需要带的东西：水壶、帽子、身份证、充电宝、雨伞。\n'.repeat(12)}`,
  location: '北京市西城区文津街 7 号自然博物馆南门广场，靠近游客服务中心和临时停车场的入口',
  calendar: '从学校订阅的一个名字很长的公共日历，放不下的部分会被省略',
  tag: '菜谱',
  isReadOnly: true,
  isCompleted: false,
};
