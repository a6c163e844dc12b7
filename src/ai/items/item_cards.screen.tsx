import type { DateTime } from '../../base/time/date_time.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { SampleCard } from '../panel/sample_card.tsx';
import { eventImportCard, todoImportCard } from './event_list_import.ts';

export const screen: RegisteredScreen = {
  title: '助手的事项卡片',
  views: {
    导入日程: () => <SampleCard card={(services, today) => eventImportCard(services, events(today))} />,
    导入待办: () => <SampleCard card={services => todoImportCard(services, todos)} />,
    删除: () => (
      <SampleCard card={(_, today) => ({ kind: 'deleteConfirm', items: [...events(today), ...todos] })} />
    ),
    找到的事项: () => (
      <SampleCard
        card={(_, today) => ({
          kind: 'eventCardList',
          text: '已成功更新4个日程：重点客户演示彩排、晨跑、出差、买牛奶',
          items: [...events(today), ...todos],
        })}
      />
    ),
    一起修改: () => (
      <SampleCard
        card={(_, today) => ({
          kind: 'eventCardList',
          text: '是要这样改吗？确认后才会修改。',
          items: [...events(today), ...todos],
          change: { action: 'update', question: '都推迟一小时', askedAt: today, newFields: {} },
        })}
      />
    ),
    改后的样子: () => (
      <SampleCard
        card={(_, today) => ({
          kind: 'eventCardList',
          text: '确认后修改：',
          items: events(today).slice(0, 1),
          changes: ['时间：明天 15:00–16:00 → 明天 16:00–17:00', '地点：二楼会议室 → 三楼会议室'],
          change: { action: 'update', question: '推迟一小时', askedAt: today, newFields: {} },
        })}
      />
    ),
    规划: () => (
      <SampleCard
        card={(services, today) => ({ ...eventImportCard(services, events(today)), isPlan: true })}
      />
    ),
    许多: () => <SampleCard card={(services, today) => eventImportCard(services, manyEvents(today))} />,
  },
};

function events(today: DateTime): readonly CalendarEvent[] {
  const at = (days: number, hour: number) => today.addDays(days).with({ hour });
  return [
    new CalendarEvent({
      title: '重点客户演示彩排，带上合同草案、报价单和上次会议的全部修改意见',
      location: '二楼会议室',
      ...{ start: at(1, 15), end: at(1, 16) },
    }),
    new CalendarEvent({ title: '和老王吃饭', description: '他请客', start: at(1, 19), end: at(1, 20) }),
    new CalendarEvent({ title: '去上海出差', allDay: true, start: today.addDays(3), end: today.addDays(5) }),
  ];
}

const todos = [
  new TodoItem({ title: '买牛奶' }),
  new TodoItem({
    title: '跟进合同条款：违约责任一条要改成双方对等，改完发给法务确认，周五前寄出盖章的两份',
    description: '来自会议纪要',
    priority: 'high',
  }),
];

function manyEvents(today: DateTime): readonly CalendarEvent[] {
  return Array.from({ length: 200 }, (_, index) => {
    const start = today.addDays(Math.floor(index / 4)).with({ hour: 9 + (index % 4) });
    return new CalendarEvent({ title: `第${index + 1}次课`, start, end: start.with({ minute: 45 }) });
  });
}
