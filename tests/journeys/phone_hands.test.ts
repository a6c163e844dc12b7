/*
 * Takes one note on a phone through typing, export as a picture, locking and opening again. What a
 * test browser lacks is supplied on the way: an authenticator, the view that a keyboard leaves
 * free, and a share function that fails as told. Each of these must be in place before the step
 * that asks for it.
 */
import { expect, test } from 'vitest';
import { openPage, phone } from '../harness/journey.ts';
import { TestService } from '../servers/test_service.ts';

test('on a phone, files go where its share sheet says, and a note rides on the keyboard and opens by fingerprint', async () => {
  await using service = await TestService.start({ app: process.env.APP_BUILD ?? '' });
  // Fingerprints belong to the name of a host, not to an address.
  const url = service.address.replace('127.0.0.1', 'localhost');
  const page = await openPage({ app: { url }, ...phone });
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  const devTools = await page.context().newCDPSession(page);
  await devTools.send('WebAuthn.enable');
  // This authenticator confirms presence and user by itself, so locking and opening the note wait
  // for no finger.
  await devTools.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      protocol: 'ctap2',
      transport: 'internal',
      hasUserVerification: true,
      isUserVerified: true,
      automaticPresenceSimulation: true,
    },
  });
  await button('同意并继续').click();
  await page.getByText('跳过引导').click();

  await button('便签').click();
  await button('新建').click();
  const text = page.getByRole('textbox', { name: '便签内容' });
  await text.click();
  await page.keyboard.type('银行\n保险箱密码');
  const lock = button('加锁');
  const bottomOf = async (place: typeof lock) => {
    const box = await place.boundingBox();
    return box ? box.y + box.height : 0;
  };
  // The tools stay above the keyboard, also on a page that two fingers have made larger.
  for (const scale of [1, 1.25]) {
    await page.evaluate(scale => {
      // The height is divided by the scale because it counts in the enlarged page's pixels: at
      // 1.25 it is 500 / 1.25 = 400. Nothing really changes its size, so the `resize` event has to
      // be sent by hand.
      const seen = { height: 500 / scale, scale };
      for (const [name, value] of Object.entries(seen)) {
        Object.defineProperty(visualViewport, name, { value, configurable: true });
      }
      visualViewport?.dispatchEvent(new Event('resize'));
    }, scale);
    await expect.poll(() => bottomOf(lock)).toBeLessThan(500);
  }
  // The bar of pages stays at the bottom of the screen and does not climb with the tools.
  expect(await bottomOf(button('待办'))).toBeGreaterThan(800);

  const answers = ['AbortError', 'NotAllowedError'];
  // The list lives in the test, and each call from the page takes one answer from it. `AbortError`
  // is what a closed share sheet gives, so no download follows and the button stays for a second
  // press.
  await page.exposeFunction('answerShare', () => answers.shift());
  await page.evaluate(() => {
    navigator.canShare = () => true;
    navigator.share = async () => {
      throw new DOMException('', await Reflect.get(window, 'answerShare')());
    };
  });
  await button('更多').click();
  await page.getByRole('menuitem', { name: '导出图片' }).click();
  const save = button('保存图片');
  await save.click();
  // One answer left means that the first press has reached the share function.
  await expect.poll(() => answers.length).toBe(1);
  // What the browser does not share is a download.
  const download = page.waitForEvent('download');
  await save.click();
  expect((await download).suggestedFilename()).toBe('银行.png');
  await save.waitFor({ state: 'detached' });

  await lock.click();
  await page.getByText('便签已加锁').waitFor();
  await button('返回').click();
  await button(/银行/).click();
  await text.getByText('保险箱密码').waitFor();
});
