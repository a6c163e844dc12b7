import { expect, test } from 'vitest';
import { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { calendarPagesKey } from '../../calendar_ui/page/calendar_pages.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { EventShareViewState } from './event_share_view.ts';
import { eventSharerKey } from './event_sharer.ts';
import { shareWebLink } from './share_links.ts';
import { sharedTimeText } from './shared_item.ts';

async function startSharing(events: readonly CalendarEvent[]) {
  const service = await TestService.start();
  await service.signUp('anna@example.com', 'secret1');
  const device = await CloudDevice.start(service);
  await device.signIn('anna@example.com', 'secret1');
  const store = device.services.get(eventManagerKey);
  await store.addEventList(events, { sync: false });
  const sharer = device.services.get(eventSharerKey);
  return {
    ...{ service, device, store, sharer },
    open() {
      const view = new EventShareViewState({ sharer, isOnPhone: false, close() {} });
      const leave = view.attach(() => {});
      return Object.assign(view, {
        leave() {
          view.isGone = true;
          leave();
        },
      });
    },
    async [Symbol.asyncDispose]() {
      await device[Symbol.asyncDispose]();
      await service[Symbol.asyncDispose]();
    },
  };
}

const start = DateTime.wall(2027, 1, 6, 19);
const dinner = new CalendarEvent({ id: 'dinner', title: '晚饭', start, end: start.with({ hour: 21 }) });
const trip = new CalendarEvent({
  ...{ id: 'trip', title: '旅行', allDay: true },
  start: DateTime.wall(2027, 1, 8),
  end: DateTime.wall(2027, 1, 9),
});
const film = new CalendarEvent({ id: 'film', title: '电影', start: start.addDays(1) });

test('a creation whose answer was lost keeps all that was chosen, and the next press makes no second share', async () => {
  await using app = await startSharing([dinner, trip]);
  const { service, sharer } = app;
  for (const item of [dinner, trip]) sharer.basket.add(item);
  const view = app.open();
  view.typeTitle('聚餐');
  view.chooseValidity(0);
  view.choose({ showOwner: false });
  service.fault('lost', { path: '/share', times: 1 });
  await view.submitShare();
  expect(view).toMatchObject({ created: null, title: '聚餐', validityDays: 0, isCreating: false });
  expect(view.failure).toMatch('网络连接失败');
  expect([view.options.showOwner, sharer.basket.count]).toEqual([false, 2]);

  service.fault('lost', { path: '/share/{token}/url-link' });
  await view.submitShare();
  expect(view).toMatchObject({ failure: null, created: { title: '聚餐' }, link: { reach: 'this_computer' } });
  expect(sharer.basket.count).toBe(0);
  // The page has the times by the clock of this device.
  const page = await (await fetch(view.link?.address ?? '')).text();
  expect(page).toContain('19:00 – 21:00');
  expect(page).toContain('1月8日 – 1月9日，共 2 天');
  const elsewhere = shareWebLink(sharer.users, 'a b', 'https://friends.example.com/?x=1');
  expect(elsewhere).toEqual({ address: 'https://friends.example.com/?x=1&token=a+b', reach: 'everybody' });
  const { data } = await sharer.users.postJson('share/center', {}, { authorised: true });
  const center = await (await fetch(String(data?.url_link))).text();
  expect(center.match(/<li class="item">/g)).toHaveLength(1);
});

test('a share lasts until its last day is over, and who moves one of its items hears that the page does not follow', async () => {
  await using app = await startSharing([dinner]);
  const { store, sharer, device } = app;
  const { today } = device.services.get(deviceKey).clock;
  const stay = new CalendarEvent({
    ...{ id: 'stay', title: '住院', allDay: true },
    ...{ start: today.addDays(10), end: today.addDays(22) },
  });
  await store.addEvent(stay, { sync: false });
  sharer.basket.add(stay);
  const view = app.open();
  expect(view.validityDays).toBe(30);
  const [shared] = view.offered;
  expect(shared && sharedTimeText(shared.entry)).toMatch(/^\d+月\d+日 - .*\d+月\d+日，共 13 天$/);
  view.chooseValidity(7);
  expect(view.validityDays).toBe(7);
  view.chooseValidity(0);
  await view.submitShare();

  const told = () => device.services.get(toastCenterKey).overlayToast.value?.text;
  await store.saveEvent('dinner', event => event.copyWith({ start: today, end: today }));
  expect(told()).toBeUndefined();
  await store.saveEvent('stay', event => event.copyWith({ start: today, end: today }));
  expect(told()).toBe('分享页上还是原来的时间，需要时请重新分享');
});

test('what lies in the basket follows its item, and no way out of the form loses it', async () => {
  await using app = await startSharing([dinner, film]);
  const { store, sharer, device } = app;
  sharer.basket.add(dinner);
  sharer.basket.add(film);
  const view = app.open();
  expect(view.title).toBe('晚饭');
  await store.change(edit => edit.saveEvent('dinner', event => event.copyWith({ title: '火锅' })));
  device.device.clock.advance(100);
  expect(view.title).toBe('火锅');
  view.leave();
  expect(app.open().selected.map(({ entry }) => entry.title)).toEqual(['火锅', '电影']);

  const again = app.open();
  for (const shared of again.offered) again.toggle(shared);
  again.continueAdding();
  const { isPicking } = device.services.get(calendarPagesKey);
  expect([isPicking.value, device.services.get(toastCenterKey).overlayToast.value?.text]).toEqual([
    false,
    '请选择日程',
  ]);
  for (const shared of again.offered) again.toggle(shared);
  again.continueAdding();
  expect(isPicking.value).toBe(true);

  await store.change(edit => edit.deleteEvent('dinner'));
  device.device.clock.advance(100);
  expect(sharer.basket.items.map(({ id }) => id)).toEqual(['film']);
});
