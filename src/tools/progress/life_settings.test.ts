import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { LifeSettingsStore } from './life_settings.ts';
import { LifeSettingsFormState } from './life_settings_form.ts';
import { offerBirthdayEvent } from './offer_birthday_event.ts';

const winterBorn: PickedDate = { year: 1989, month: 12, day: 24, isLunar: true, isLeapMonth: false };

async function start() {
  vi.spyOn(console, 'info').mockReturnValue();
  const device = await createTestDevice({ now: DateTime.wall(2026, 12, 30, 10) });
  return { device, services: await startServices(device), [Symbol.asyncDispose]: () => device.dispose() };
}

test('a lunar birthday stays as it was entered, with the ages of its solar day', async () => {
  await using app = await start();
  const saved: (PickedDate | null)[] = [];
  const form = new LifeSettingsFormState({ services: app.services, onSaved: picked => saved.push(picked) });
  expect([form.birthdayText, form.ages, form.yearsLeft]).toEqual(['未设置', null, 0]);

  form.pickBirthday({ ...winterBorn, year: 2026 });
  expect(form.birthdayText).toBe('未设置');
  form.pickBirthday(winterBorn);
  form.step(1)?.();
  expect([form.birthdayText, form.ages, form.yearsLeft]).toEqual([
    '1990年1月20日',
    { zhouSui: 36, xuSui: 38 },
    44,
  ]);
  await form.save();
  expect(saved).toEqual([winterBorn]);

  const reopened = await app.device.reopen();
  const settings = new LifeSettingsStore(reopened.preferences);
  expect(settings.loadLifeSettings()).toEqual({ birthday: winterBorn, targetAge: 80 });
  await settings.saveUserBirthday(null);
  expect(settings.loadUserBirthday()).toBeNull();
  await reopened.dispose();
});

test.each<[Record<string, string | number>, PickedDate['day'] | undefined, number]>([
  [{ life_expectancy_years: 130 }, undefined, 120],
  [{ life_expectancy_years: 40, user_birthday_iso: 'soon', user_birthday_info: '{' }, undefined, 50],
  [{ user_birthday_iso: '1990-01-21T00:00:00.000', user_birthday_info: JSON.stringify(winterBorn) }, 21, 79],
])('stored as %o', async (stored, day, targetAge) => {
  await using device = await createTestDevice();
  await device.preferences.write(stored);
  const settings = new LifeSettingsStore(device.preferences).loadLifeSettings();
  expect([settings.birthday?.day, settings.targetAge]).toEqual([day, targetAge]);
});

test('a birthday is offered to the calendar once, and moves when it is put right', async () => {
  await using app = await start();
  const { services } = app;
  const offer = async (date: PickedDate, isWanted: boolean) => {
    const offered = offerBirthdayEvent(services, date);
    const question = await vi.waitUntil(() => services.get(presenterKey).layers.find(layer => layer.open));
    if (question.content.kind === 'confirm') question.content.answer(isWanted);
    await offered;
  };
  const birthdays = () =>
    services
      .get(eventManagerKey)
      .eventsOfCategory('default_category_birthday')
      .map(event => [
        event.displayTitle(2027, DateTime.wall(2027, 1, 31)),
        event.start?.formatDateKey(),
        event.reminders?.map(({ description }) => description),
      ]);

  await offer({ ...winterBorn, day: 25 }, false);
  await offerBirthdayEvent(services, { ...winterBorn, day: 25 });
  expect(birthdays()).toEqual([]);
  await offer(winterBorn, true);
  expect(birthdays()).toEqual([['我的37岁生日', '1990-01-20', ['当天上午9点']]]);
  await offerBirthdayEvent(services, winterBorn);
  await offer({ ...winterBorn, day: 25 }, true);
  expect(birthdays().map(([, start]) => start)).toEqual(['1990-01-21']);
});
