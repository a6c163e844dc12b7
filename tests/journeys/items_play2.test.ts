/*
 * Prints which element has the focus at each step from the assistant's reply into the form of an
 * event and on through typing and Tab. It compares nothing, so the console output is the result.
 */
import { test } from 'vitest';
import { openPage, startApp } from '../harness/journey.ts';

test('focus', async () => {
  const page = await openPage({ app: await startApp(), hasOwnClock: true });
  await page.clock.install({ time: new Date('2027-01-06T10:00:00+08:00') });
  await page.reload();
  await page.getByRole('button', { name: '同意并继续' }).click();
  await page.getByRole('button', { name: 'Corvi助手' }).click();
  await page.getByRole('textbox', { name: '输入任何问题' }).fill('明天下午3点和老王吃饭');
  await page.getByRole('button', { name: '发送' }).click();
  await page.getByText('我整理出了1条日程').waitFor();
  page.setDefaultTimeout(6000);
  await page.waitForTimeout(1000);
  // Without an active element the parts read undefined, and an attribute that is not set reads
  // null.
  const active = async (when: string) =>
    console.log(when, await page.evaluate(() => { const e = document.activeElement; return `${e?.tagName} ${e?.getAttribute('aria-label')} ${e?.textContent?.slice(0, 20)} ${e?.getAttribute('placeholder')}`; }));
  await active('open');
  await page.getByRole('textbox', { name: '输入任何问题' }).click();
  await active('field');
  await page.getByRole('button', { name: /和老王/ }).click();
  // The waits add up: the focus is read about 0, 100, 400 and 1000 ms after the click.
  for (const wait of [0, 100, 300, 600]) { await page.waitForTimeout(wait); await active(`form ${wait}`); }
  await page.keyboard.press('End');
  await active('end');
  await page.keyboard.type('x讨论');
  await active('typed');
  // Lists each text field with its value, which tells where the typed text went.
  console.log(await page.getByRole('textbox').evaluateAll(all => all.map(e => (e as HTMLTextAreaElement).placeholder + ':' + (e as HTMLTextAreaElement).value)));
  await page.keyboard.press('Tab');
  await active('tab');
}, 60_000);
