/*
 * Takes the same visit through Firefox and the engine of Safari, for two builds of the app: one
 * from the test service and one from the started app. Both addresses go through the opening steps,
 * a turn of the month and the beginning of an event. Only at the last address are an event and a
 * note written. That address is then opened anew to see whether they were kept.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { expect, test } from 'vitest';
import { startApp } from '../harness/journey.ts';
import {
  oneMoreBrowser,
  openFirefox,
  openIfThere,
  openWebKit,
  type Visitor,
} from '../harness/other_browsers.ts';
import { TestService } from '../servers/test_service.ts';

test.for([
  ['Firefox', openFirefox],
  ['Safari', openWebKit],
] as const)(
  '%s shows the app of a phone and that of a desktop, and keeps what is written',
  { timeout: 150_000, retry: oneMoreBrowser },
  async ([name, openBrowser], { skip }) => {
    await using visitor = await openIfThere(openBrowser, skip);
    await using service = await TestService.start({ app: process.env.APP_BUILD ?? '' });
    const app = await startApp({ showsTips: true, hasNoChromium: name === 'Safari' });
    // On Linux the engine of Safari has no place for a phone's data.
    const addresses = name === 'Safari' ? [service.address, app.url] : [app.url, service.address];
    let day = '';
    // Each round overwrites day, so after the loop it belongs to the last address, whose form is
    // still open for the title. That is also the address opened again below.
    for (const address of addresses) {
      await visitor.open(address);
      await visitor.press('同意并继续');
      await visitor.press('跳过引导');
      await turnMonth(visitor);
      day = await beginEventInNextMonth(visitor);
    }

    await visitor.press('日程标题');
    await visitor.write('Yoga');
    await visitor.press('保存');
    await visitor.see('Yoga');
    await visitor.press('便签');
    await visitor.press('新建');
    await visitor.press('便签内容');
    await visitor.write('PPT');
    await visitor.press('返回');
    await visitor.press('待办');
    await visitor.see('高优先级');
    await visitor.press('追踪');
    await visitor.see('新建追踪');

    await visitor.open(addresses[1] ?? '');
    await visitor.press('便签');
    await visitor.see('PPT');
    await visitor.press('日程');
    // A scroll counts as done as soon as the chosen day differs, which may be before it has come
    // to rest. So it is repeated until the day of the event is reached. If that never happens, the
    // time limit ends the test.
    while ((await scrollToNextMonth(visitor)) !== day);
    await visitor.see('Yoga');
  },
);

/** Turns the month, which stands still until then. */
async function turnMonth(visitor: Visitor): Promise<void> {
  const month = () => visitor.ask(() => document.querySelector('h1')?.textContent);
  await visitor.see('当日日程');
  const first = await month();
  // A calendar that moved by itself after loading would show another month after this second, and
  // the turn below would then prove nothing.
  await wait(1_000);
  expect(await month()).toBe(first);
  // Scrolling sideways by the width of the window moves on by one page, which is one month.
  await visitor.scroll('15', await visitor.ask(() => innerWidth), 0);
  await expect.poll(month).not.toBe(first);
}

/** Begins an event in the next month: the form has the day to which the calendar was scrolled. */
async function beginEventInNextMonth(visitor: Visitor): Promise<string> {
  await visitor.press('日程');
  const day = await scrollToNextMonth(visitor);
  await visitor.press('新建');
  await visitor.see('日程标题');
  expect(await visitor.ask(() => document.querySelector('[role=dialog]')?.textContent)).toContain(day);
  return day;
}

async function scrollToNextMonth(visitor: Visitor): Promise<string> {
  // Takes '1月20日' out of a heading such as '2027年1月20日'. While the heading is not there the result
  // is empty, which is why the first poll waits for something else.
  const chosenDay = () =>
    visitor.ask(
      () =>
        /年(\d+月\d+日)/.exec(document.querySelector('[aria-label=当天日程]')?.textContent ?? '')?.[1] ?? '',
    );
  await expect.poll(chosenDay).not.toBe('');
  const first = await chosenDay();
  await visitor.scroll('15', 0, 320);
  await expect.poll(chosenDay).not.toBe(first);
  return chosenDay();
}
