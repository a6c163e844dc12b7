/*
 * Checks the offers of copied texts against a test device whose clipboard and clock the tests set
 * by hand. Each test starts with the watching switched on, and accepted texts are gathered in
 * `given` instead of opening the assistant. `comeBack` plays the return to the window, and the
 * tests build on its moving the clock past the rest that follows an answer.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { answerConfirm } from '../../ui_common/dialogs/fixtures/answer_confirm.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { clipboardOffers } from './clipboard_offers.ts';
import { watchClipboard } from './watch_clipboard.ts';

let device: TestDevice;
let services: Services;
let given: (string | undefined)[];

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice();
  services = await startServices(device);
  given = [];
  services.get(assistantEntryKey).showAIPopover = request => given.push(request?.text);
  await watchClipboard(services, true);
});
afterEach(() => device.dispose());

const copyElsewhere = (text: string) => {
  device.clipboard.content = { text };
};
/** Brings the window to the front and gives what is offered, if anything. */
async function comeBack(): Promise<string | null> {
  // Exactly the rest after an answer; a look at the very end of it counts again.
  device.clock.advance(10_000);
  await clipboardOffers(services).look();
  return clipboardOffers(services).offer.value;
}

test('what was copied elsewhere is offered once, whatever the answer', async () => {
  const offers = clipboardOffers(services);
  copyElsewhere(' 周五下午3点看房 ');
  // Both the window and the page say that they are back.
  await Promise.all([offers.look(), comeBack()]);
  expect(offers.offer.value).toBe('周五下午3点看房');
  offers.answer(true);
  expect(given).toEqual(['周五下午3点看房']);
  expect(await comeBack()).toBeNull();
  // The panel and the corner share one memory of offered texts, so neither repeats the other.
  expect(await offers.offerInPanel(() => '')).toBeNull();
  copyElsewhere('周六上午去超市');
  await comeBack();
  // The text before this one was offered but not answered; the newer one takes its place.
  copyElsewhere('周日去公园散步');
  expect(await comeBack()).toBe('周日去公园散步');
  offers.answer(false);
  expect(await comeBack()).toBeNull();
  copyElsewhere('周一上午去图书馆');
  offers.answer(false);
  // Still within the rest after the answer, so the look ends before it reads. The text is thereby
  // not marked as offered, and the next return finds it.
  await offers.look();
  expect(offers.offer.value).toBeNull();
  expect(await comeBack()).toBe('周一上午去图书馆');
  await watchClipboard(services, false);
  expect(offers.offer.value).toBeNull();
  // Only the first text was accepted; declined ones and the one cleared by switching off never
  // reach the assistant.
  expect(given).toHaveLength(1);
});

// Trimmed, the first text has five characters, one below the shortest that is offered. The second
// differs from what the app wrote only in its blanks, which the comparison leaves out.
test.each<[string, () => unknown]>([
  ['five characters', () => copyElsewhere('  买五斤鸡蛋 ')],
  ['copied here', () => device.clipboard.write({ text: '周五下午\r\n3点看房' })],
  [
    'switched off',
    async () => {
      copyElsewhere('周五下午3点看房');
      await watchClipboard(services, false);
    },
  ],
  [
    'there before it was switched on',
    async () => {
      copyElsewhere('周五下午3点看房');
      // Switching on again passes the text that the clipboard holds at that moment.
      await watchClipboard(services, true);
    },
  ],
  ['behind another window', () => vi.spyOn(device.clipboard, 'read').mockRejectedValue(new Error('focus'))],
])('nothing is offered: %s', async (_, prepare) => {
  await prepare();
  expect(await comeBack()).toBeNull();
});

test('the open assistant asks nobody who has typed on', async () => {
  copyElsewhere('周五下午3点看房');
  // The field is read twice, before and after the clipboard: it was empty and then held a
  // character, so the user is typing. That refusal does not use up the text, which is why the
  // second call can still offer it.
  const texts = ['', '买'];
  expect(await clipboardOffers(services).offerInPanel(() => texts.shift() ?? '')).toBeNull();
  const asked = clipboardOffers(services).offerInPanel(() => '买');
  expect(await answerConfirm(services.get(presenterKey))).toBe('检测到剪贴板文本: 周五下午3点看房');
  expect(await asked).toBe('周五下午3点看房');
});

test('without the permission of the browser it stays off, and says so', async () => {
  // The setup has switched it on, so it must be off first for the last check of the setting to
  // mean anything.
  await watchClipboard(services, false);
  vi.spyOn(device.clipboard, 'read').mockRejectedValue(new Error('denied'));
  await watchClipboard(services, true);
  expect(services.get(appSettingsKey).autoWatchClipboard).toBe(false);
  expect(services.get(toastCenterKey).toast.value?.text).toContain('没有允许读取剪贴板');
});
