import { expect, test } from 'vitest';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { Services } from '../../app_state/services.ts';
import { upcomingPageKey } from '../../calendar_ui/coming/upcoming_page_key.ts';
import { type CalendarActions, calendarActionsKey } from '../../events/calendars/calendar_actions.ts';
import { type ItemSharer, itemSharerKey } from '../../events/operations/item_sharer.ts';
import { specialDaysPageKey } from '../../special_days/events/special_days_pages.ts';
import { offeredTools } from './tools.tsx';

test('the toolbox offers what can be opened, shared and linked', () => {
  const actions: CalendarActions = {};
  const pages = [specialDaysPageKey, upcomingPageKey].map(({ name }) => name);
  const services = new Services()
    .provide(pageOpenerKey, { canOpen: ({ name }) => pages.includes(name), open() {} })
    .provide(calendarActionsKey, actions);
  const labels = () => offeredTools(services).map(({ label }) => label);
  const days = ['课程表', '生日', '纪念日', '倒数日'];
  expect(labels()).toEqual([...days, '近期事件']);
  actions.addAccount = () => {};
  services.provide(itemSharerKey, {} as ItemSharer);
  expect(labels()).toEqual([...days, '日程分享', '分享管理', '近期事件', '关联账号']);
});
