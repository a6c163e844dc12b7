import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { answerConfirm } from '../../ui_common/dialogs/fixtures/answer_confirm.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { isTypingKey } from '../../ui_common/dialogs/when_undisturbed.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { clipboardOffers } from './clipboard_offers.ts';
import { watchClipboard } from './watch_clipboard.ts';

let device: TestDevice;
let services: Services;
let given: (string | undefined)[];

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice();
  services = new Services(await startServices(device)).provide(isTypingKey, () => false);
  given = [];
  services.get(assistantEntryKey).showAIPopover = request => given.push(request?.text);
  await watchClipboard(services, true);
});
afterEach(() => device.dispose());

const copyElsewhere = (text: string) => {
  device.clipboard.content = { text };
};
/** Gives what is asked, if anything. */
async function comeBack(isAccepted = true): Promise<string | null> {
  device.clock.advance(10_000);
  const presenter = services.get(presenterKey);
  const asked = new Promise(resolve => presenter.listen(() => resolve(true)));
  const looked = clipboardOffers(services).lookWhenUndisturbed();
  // It waits for those before it first.
  await new Promise(setImmediate);
  device.clock.advance(3_000);
  if (!(await Promise.race([asked, looked]))) return null;
  const question = await answerConfirm(presenter, isAccepted);
  await looked;
  return question;
}

test('what was copied elsewhere is offered once, whatever the answer', async () => {
  copyElsewhere(' 周五下午3点看房 ');
  expect(await comeBack()).toBe('检测到剪贴板文本: 周五下午3点看房');
  expect(given).toEqual(['周五下午3点看房']);
  expect(await comeBack()).toBeNull();
  expect(await clipboardOffers(services).offerInPanel(() => '')).toBeNull();
  copyElsewhere('周六上午去超市');
  await comeBack(false);
  expect(await comeBack()).toBeNull();
  expect(given).toHaveLength(1);
});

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
      await watchClipboard(services, true);
    },
  ],
  ['behind another window', () => vi.spyOn(device.clipboard, 'read').mockRejectedValue(new Error('focus'))],
])('nothing is offered: %s', async (_, prepare) => {
  await prepare();
  expect(await comeBack()).toBeNull();
});

test('an offer waits for an open form, and interrupts nobody who types', async () => {
  copyElsewhere('周五下午3点看房');
  const closeForm = services.get(openLayersKey).add(() => {});
  const looked = clipboardOffers(services).lookWhenUndisturbed();
  device.clock.advance(60_000);
  const texts = ['', '买'];
  expect(await clipboardOffers(services).offerInPanel(() => texts.shift() ?? '')).toBeNull();
  expect(services.get(presenterKey).layers).toEqual([]);
  closeForm();
  device.clock.advance(3_000);
  await answerConfirm(services.get(presenterKey));
  await looked;
  expect(given).toEqual(['周五下午3点看房']);
});

test('without the permission of the browser it stays off, and says so', async () => {
  await watchClipboard(services, false);
  vi.spyOn(device.clipboard, 'read').mockRejectedValue(new Error('denied'));
  await watchClipboard(services, true);
  expect(services.get(appSettingsKey).autoWatchClipboard).toBe(false);
  expect(services.get(toastCenterKey).toast.value?.text).toContain('没有允许读取剪贴板');
});
