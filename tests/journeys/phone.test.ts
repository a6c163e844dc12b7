/*
 * Drives the built app in a browser against a local service and checks what survives when files or
 * the whole network are missing. The first two tests work on a small app from `buildVersion`, the
 * later ones on the full build in `APP_BUILD`. A call of `service.fault` makes one path, or
 * everything when no path is given, unreachable until the function it returned is called. The
 * order of faults, restarts and arrivals therefore carries each test. The last test is one long
 * run over a single folder, which outlives the restart of the phone.
 */
import { copyFile, mkdir, mkdtemp, readdir, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { expect, onTestFinished, test } from 'vitest';
import { openPage, phone } from '../harness/journey.ts';
import { Phone } from '../harness/phone.ts';
import { signIn } from '../harness/sign_in.ts';
import { PushServer } from '../servers/push_server.ts';
import { TestService } from '../servers/test_service.ts';

/** Builds a small app whose page says its version, and says more with a file that it fetches when it is asked to. */
async function buildVersion(version: string): Promise<string> {
  // Each call gets a folder of its own, so two versions share no file. `onTestFinished` works only
  // inside a running test, and so does this function.
  const folder = await mkdtemp(join(tmpdir(), 'build-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  // With `recursive` the parent `front` comes into being along with `front/assets`. The folders
  // must be there before the files below are written.
  await Promise.all(['front/assets', 'phone'].map(name => mkdir(join(folder, name), { recursive: true })));
  const page = `<html><script src="/first_moment.js"></script><button>${version}</button>`;
  // The extra file is imported on a click and not before, and its name carries the version. A page
  // of version one therefore asks for `more-one.js` even when the server has only `more-two.js`
  // left.
  const script = `
    navigator.serviceWorker.register('/service_worker.js');
    addEventListener('click', () => import('/assets/more-${version}.js'));`;
  // The service worker is the one from the real build, so its handling of versions is what the
  // tests see. Only the page around it is small.
  await Promise.all([
    writeFile(join(folder, 'front/index.html'), page),
    writeFile(join(folder, 'front/first_moment.js'), script),
    writeFile(join(folder, `front/assets/more-${version}.js`), `document.body.append('more of ${version}')`),
    copyFile(
      join(process.env.APP_BUILD ?? '', 'phone/service_worker.js'),
      join(folder, 'phone/service_worker.js'),
    ),
  ]);
  return folder;
}

test('a new version counts when all its files are there, and an open page goes on with its own', async () => {
  await using service = await TestService.start({ app: await buildVersion('one') });
  const open = () => openPage({ app: { url: service.address } });
  const versionOn = (page: Page) => page.getByRole('button').textContent();
  const first = await open();
  // `ready` resolves when a worker is active. Without this wait the server could change to version
  // two before version one is kept.
  await first.evaluate(() => navigator.serviceWorker.ready);

  await service.restart({ app: await buildVersion('two') });
  // The fault must stand before the update begins. Otherwise version two could be complete at
  // once, and the check for 'one' below would fail.
  const arrive = service.fault('unreachable', { path: '/assets/more-two.js' });
  await first.evaluate(async () => void (await (await navigator.serviceWorker.ready).update()));
  const second = await open();
  // This page was opened after the server had changed, but one file of version two is still
  // missing, so version one answers.
  expect(await versionOn(second)).toBe('one');

  // The new version is fetched again by itself.
  arrive();
  // `controllerchange` comes when another worker takes over this page. From then on version two is
  // in charge of a page that still shows version one.
  await first.evaluate(
    () => new Promise(resolve => navigator.serviceWorker.addEventListener('controllerchange', resolve)),
  );
  // From here on nothing can be reached, so both pages live on what the worker has kept.
  service.fault('unreachable');
  // A reload may be broken off while the new version takes over.
  const versionAfterReload = () => second.reload().then(() => versionOn(second), String);
  // `String` turns a failed reload into its error text. That text is not 'two', so the poll tries
  // again instead of ending the test.
  await expect.poll(versionAfterReload, { timeout: 30_000 }).toBe('two');
  for (const [page, version] of [
    [first, 'one'],
    [second, 'two'],
  ] as const) {
    // The click imports the extra file of the page's own version. The first page must still get
    // `more-one.js`, though version two has taken over.
    await page.getByRole('button').click();
    await page.getByText(`more of ${version}`).waitFor();
  }
});

test('what was given up for want of a network is kept on the phone later, without another visit', async () => {
  const app = await buildVersion('one');
  const build = process.env.APP_BUILD ?? '';
  // The real start script replaces the small one, because the later attempt has to come from the
  // app's own code.
  await copyFile(join(build, 'front/first_moment.js'), join(app, 'front/first_moment.js'));
  await writeFile(join(app, 'phone/worker.js'), '');
  const worker = join(app, 'phone/service_worker.js');
  // A rejected `install` keeps the worker from ever becoming active, which is how an installation
  // ends when its files cannot be fetched.
  await writeFile(worker, `addEventListener('install', event => event.waitUntil(Promise.reject()))`);
  await using service = await TestService.start({ app });
  const page = await openPage({ app: { url: service.address }, hasOwnClock: true });
  // The page is loaded again after the clock is installed, so that its scripts run on the test's
  // time from their first line.
  await page.clock.install();
  await page.reload();
  // The wait is set up before the event is sent, or a worker that starts quickly would be missed.
  // It also proves that the failing worker was tried before its file is replaced.
  const begun = page.context().waitForEvent('serviceworker');
  await page.evaluate(() => void dispatchEvent(new Event('drawn')));
  await begun;
  await copyFile(join(build, 'phone/service_worker.js'), worker);
  await service.restart({ app });
  const isKept = async () => {
    // Every look moves the page's clock on by one minute, so a later attempt falls due without
    // waiting in real time. `active` stays empty until an installation has succeeded.
    await page.clock.fastForward('01:00');
    return page.evaluate(async () => Boolean((await navigator.serviceWorker.getRegistration())?.active));
  };
  await expect.poll(isKept).toBe(true);
});

test('what a first visit loses on its way is fetched again by itself', async () => {
  const app = process.env.APP_BUILD ?? '';
  const names = await readdir(join(app, 'front/assets'));
  await using service = await TestService.start({ app });
  // The exact file names come from the build, so they are looked up by pattern. The fault begins
  // with this call, and its result ends it.
  const lose = (pattern: RegExp) =>
    service.fault('unreachable', { path: `/assets/${names.find(name => pattern.test(name))}` });
  const begin = ['/phone/worker.js', '/app/config'].map(path => service.fault('unreachable', { path }));
  const arrivals = [...begin, lose(/^controls.*css$/), lose(/^views.*js$/)];
  const page = await openPage({ app: { url: service.address }, ...phone });
  // The words stand in a custom property of the root element, so they are read from the style and
  // not from the page's text.
  const firstWords = () =>
    page.evaluate(() => document.documentElement.style.getPropertyValue('--first-words'));
  expect(await firstWords()).toContain('网络不通');
  for (const arrive of arrivals) arrive();
  // This file is lost only after the others have arrived. The sign of waiting must be seen before
  // `showCards` is called, as it may be gone right after. The button for a new event has to be
  // there even while the cards are missing.
  const showCards = lose(/^month_cards_panel.*js$/);
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByLabel('正在打开').waitFor();
  await page.getByRole('button', { name: '新建' }).last().waitFor();
  showCards();
  await page.getByText('当日日程').waitFor();
});

test('a phone keeps what was saved when it dies, starts without a network, and rings while it is closed', async () => {
  await using pushes = await PushServer.start();
  const app = process.env.APP_BUILD ?? '';
  await using service = await TestService.start({ app, pushAgent: pushes.agent });
  const token = await service.signUp('anna@example.com', 'secret1');
  const folder = await mkdtemp(join(tmpdir(), 'phone-'));
  // Inside this test `phone` is the running device and hides the imported page options of the same
  // name.
  const phone = await Phone.start({
    address: service.address,
    folder,
    pushes,
    cutOff: () => service.fault('unreachable'),
  });
  onTestFinished(async () => {
    await phone.end();
    // The browser may still be writing its last files.
    await rm(folder, { recursive: true, maxRetries: 10 });
  });
  const page = await phone.open();
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByText('跳过引导').click();
  await page.evaluate(() => navigator.serviceWorker.ready);
  await page.getByRole('button', { name: '新建' }).last().click();
  const form = page.getByRole('dialog');
  // The event has a time: late in the evening a new one would be tomorrow's, and what is over stands on no card.
  await form.getByRole('textbox').first().fill('今天12:00-23:59牙医');
  await form.getByRole('button', { name: '保存' }).click();
  await form.waitFor({ state: 'hidden' });
  // Another app hands over a calendar file.
  await page.waitForFunction(() => navigator.serviceWorker.controller);
  // The function runs in the page and cannot see the test's variables, so the event is handed over
  // as an argument.
  await page.evaluate(async event => {
    const file = new File([`BEGIN:VCALENDAR\n${event}\nEND:VCALENDAR`], 'plan.ics');
    const body = new FormData();
    body.append('file', file);
    await fetch('/phone/shared', { method: 'POST', body });
  }, 'BEGIN:VEVENT\nUID:a\nSUMMARY:家长会\nDTSTART;VALUE=DATE:20270105\nEND:VEVENT');

  await phone.restart();
  // The network is gone before the page opens, so the shared file and the saved event have to come
  // from the phone itself.
  await phone.fly(true);
  const again = await phone.open();
  await again.getByRole('dialog').getByText('家长会').waitFor();
  await again.keyboard.press('Escape');
  await again.getByText('牙医').last().waitFor();
  await phone.fly(false);
  await again.getByRole('button', { name: '菜单' }).click();
  await again.getByText('登录/注册').click();
  // The wait begins before the sign-in, so that a quick answer is not missed, and it ends before
  // the network is cut again.
  const registered = again.waitForResponse(/reminders\/sound/);
  await signIn(again);
  await registered;

  // The new event rings, though the app is closed before there is a network again.
  await phone.fly(true);
  await again.getByRole('button', { name: '新建' }).last().click();
  await again.getByRole('dialog').getByRole('textbox').first().fill('后天9点复查');
  await again.getByRole('dialog').getByRole('button', { name: '保存' }).click();
  await again.getByText('联网后才能提醒').waitFor();
  // The notice becomes small when somebody goes on, who needs what lies below it.
  await again.getByRole('navigation').getByRole('button').first().click();
  await again.getByRole('button', { name: '联网后才能提醒', expanded: false }).waitFor();
  const reported = async () => (await service.reportedReminders()).length;
  // The count is taken while the phone is offline. It can grow only after the page is closed and
  // the network is back, so no open page does the reporting.
  const before = await reported();
  await phone.close();
  await phone.fly(false);
  await expect.poll(reported).toBeGreaterThan(before);

  // These todos come from another device.
  const titles = { tickets: '买票', flowers: '浇花' };
  const store = (id: string, fields: object) =>
    service.ask(
      'POST /sync/push?data_type=2&last_server_time=0',
      { data: [{ client_id: id, ...fields }] },
      token,
    );
  const due = Date.now() + 100;
  const rows = Object.entries(titles).map(([client_id, title]) => {
    const reminder_id = `todo|${client_id}|${new Date(due).toISOString()}|`;
    return { client_id, item_type: 'todo', title, trigger_time: due, todo_id: client_id, reminder_id };
  });
  for (const [id, content] of Object.entries(titles)) {
    await store(id, { id: 0, is_delete: 0, data: JSON.stringify({ content }) });
  }
  await service.ask('POST /reminders/report', { reminders: rows }, token);
  // The two notices may come in either order, so they are sorted before they are compared.
  const notices = async () => (await phone.notices()).toSorted();
  await expect.poll(notices, { timeout: 10_000 }).toEqual(['买票', '浇花']);
  await phone.press('买票');
  await phone.pages[0]?.getByRole('dialog').getByText('买票').waitFor();
  // A todo that has nothing to ring for any more takes its notice away.
  await expect.poll(notices).toEqual([]);
}, 120_000);
