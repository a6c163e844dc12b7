/*
 * Hands push messages to the service worker through the developer tools and compares two views of
 * the result: `told` is what the page has rung, `notices` is what the browser shows. A push and a
 * planned reminder belong together through `pushNameOf`, which takes the id and the time. The
 * notices stay from step to step, so each expected list contains those of the steps before.
 */
import { cp, mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { type PushedReminder, pushedUserKey, pushNameOf } from '../../src/platform/pushed_reminder.ts';
import { openPhoneTab } from '../harness/phone_device.ts';
import { startPhoneServer } from '../servers/phone_server.ts';

/** Builds the app without its pages. The service worker fetches all that there is before it takes a push. */
async function buildWithoutPages(): Promise<string> {
  const folder = await mkdtemp(join(tmpdir(), 'build-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  await cp(join(process.env.APP_BUILD ?? '', 'phone'), join(folder, 'phone'), { recursive: true });
  await mkdir(join(folder, 'front'));
  await writeFile(join(folder, 'front/index.html'), '<html>');
  return folder;
}

test('a reminder rings once, whether the page or a push tells it first, and others hear nothing of it', async () => {
  using server = await startPhoneServer(await buildWithoutPages());
  const { page, reminders, preferences } = await openPhoneTab(server.address);
  const told = () => reminders.told.value.map(({ reminder, state }) => `${reminder.id} ${state}`);
  onTestFinished(() => page.close());
  await page.context().grantPermissions(['notifications'], { origin: server.address });
  const browser = await page.context().newCDPSession(page);
  // The listener is there before `ServiceWorker.enable`, so that no early report is missed.
  // Reports may come repeatedly, but only the first `resolve` counts.
  const registered = new Promise<string>(resolve =>
    browser.on('ServiceWorker.workerRegistrationUpdated', ({ registrations }) => {
      const own = registrations.find(({ scopeURL }) => scopeURL === `${server.address}/`);
      if (own) resolve(own.registrationId);
    }),
  );
  await browser.send('ServiceWorker.enable');
  await page.evaluate(async () => {
    await navigator.serviceWorker.register('/service_worker.js');
    const { active: worker } = await navigator.serviceWorker.ready;
    // Pushes get lost before the worker is active.
    while (worker?.state === 'activating') await new Promise(resolve => setTimeout(resolve, 20));
  });
  const registrationId = await registered;
  // Unless told otherwise, a message is for user 7, whose number is stored below, and has its name
  // as its title.
  const push = async (name: string, time: number, { user = 7, title = name } = {}) => {
    const message: PushedReminder = {
      user_id: user,
      client_id: name,
      trigger_time: time,
      title,
      body: '',
    };
    const data = JSON.stringify(message);
    await browser.send('ServiceWorker.deliverPushMessage', { origin: server.address, registrationId, data });
  };
  const notices = () =>
    page.evaluate(async () => {
      const shown = await (await navigator.serviceWorker.ready).getNotifications();
      // A silent notice gets a mark after its title, as in 'own silent'. Sorting makes the lists
      // independent of the order in which the notices came.
      return shown.map(({ title, silent }) => `${title}${silent ? ' silent' : ''}`).sort();
    });
  await preferences.write({ [pushedUserKey]: 7 });

  const now = Date.now();
  await push('pushed', now);
  await expect.poll(notices).toEqual(['pushed']);
  const planned = ['pushed', 'own'].map(id => ({
    ...{ id, time: now, reading: null, title: id, body: '', payload: id, isContinuous: false },
    pushName: pushNameOf(id, now),
  }));
  // Both reminders are due at `now`, but the push for 'pushed' has been shown already. The page
  // therefore rings only for 'own'.
  await reminders.replacePlan({ revision: 1, reminders: planned, sound: null, isAlarm: false });
  await expect.poll(told).toEqual(['own ringing']);
  // Chromium forgets a notice that comes while it is asked for the others: then it comes again.
  const pushBoth = async () => {
    await push('own', now);
    await push('secret', now, { user: 8 });
    return notices();
  };
  // The page has rung for 'own', so its push makes no sound. The message for user 8 shows the name
  // of the app and nothing of its title 'secret'.
  await expect.poll(pushBoth).toEqual(['Corvel日历 silent', 'own silent', 'pushed']);

  // This notice is from yesterday, and nobody has pressed it yet.
  const yesterday = now - 24 * 3_600_000;
  // The notice is made by hand with the words of the day it was written. Its `data` holds the time
  // from which a correct text can be worked out later.
  await page.evaluate(async time => {
    const begin = { time, reading: null, isAllDay: false, length: null };
    const data = { trigger_time: time, written_at: time, told: { body: '', begin } };
    const { showNotification } = ServiceWorkerRegistration.prototype;
    await showNotification.call(await navigator.serviceWorker.ready, 'old', {
      tag: 'old',
      body: '今天',
      data,
    });
  }, yesterday);
  // The next day of a series takes the place of the last one.
  const pushNext = async () => {
    // The id is the same and the time is one millisecond later, so this counts as another
    // reminder. Its notice replaces 'pushed' instead of standing beside it.
    await push('pushed', now + 1, { title: 'next day' });
    return notices();
  };
  const left = ['Corvel日历 silent', 'next day silent', 'old silent', 'own silent'];
  await expect.poll(pushNext).toEqual(left);
  const textOfOld = () =>
    page.evaluate(async () => {
      const [old] = await (await navigator.serviceWorker.ready).getNotifications({ tag: 'old' });
      return old?.body;
    });
  // No push named 'old' was sent, yet its body has gone from 今天 to 昨天 with a time. Notices that
  // stay are brought up to date too.
  expect(await textOfOld()).toMatch(/^昨天 \d\d:\d\d$/);
});
