import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { AnswerLink } from '../conversation/messages.ts';
import { SampleConversation } from './fixtures/sample_conversation.ts';
import { openNavigationLink } from './open_navigation_link.ts';
import { AIPlannerPopover } from './planner_popover.ts';

test('what is written waits for the answer, and outlives the panel', async () => {
  await using device = await createTestDevice();
  const chat = new SampleConversation(device.clock, []);
  const open = () => new AIPlannerPopover({ services: new Services(), chat, onClose() {} });
  const panel = open();
  panel.inputText = '  ';
  expect(panel.canSubmit).toBe(false);
  panel.inputText = '讲个笑话';
  panel.submit();
  expect([panel.inputText, panel.busy]).toEqual(['', true]);

  panel.inputText = '再讲一个';
  panel.submit();
  expect([panel.inputText, panel.messages.filter(({ isUser }) => isUser)]).toMatchObject(['再讲一个', [{}]]);
  panel.stopAnswer();
  expect(open()).toMatchObject({ inputText: '再讲一个', canSubmit: true });
  await panel.clearConversation();
  expect([open().inputText, open().messages]).toEqual(['', []]);
});

test('a complaint goes to the mail program; without one its address is copied', async () => {
  await using device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 10) });
  const toasts = new ToastCenter(device.clock, () => null);
  const services = new Services().provide(deviceKey, device).provide(toastCenterKey, toasts);
  const chat = new SampleConversation(device.clock, []);
  const panel = new AIPlannerPopover({ services, chat, onClose() {} });
  const open = vi.spyOn(device.links, 'open').mockResolvedValueOnce(true).mockResolvedValue(false);
  await panel.sendContentFeedback('a@example.com');
  const mail = new URL(open.mock.calls[0]?.[0] ?? '');
  expect(mail.searchParams.get('body')).toMatch(/\r\nOS: \S+ .+\r\nTime: 2027-01-06 10:00:00.000\r\n$/);
  expect(toasts.toast.value).toBeNull();

  await panel.sendContentFeedback('a@example.com');
  expect(await device.clipboard.read()).toEqual({ text: 'a@example.com' });
  expect(toasts.toast.value?.text).toBe('未找到邮件客户端，已复制邮箱 a@example.com');
});

const friday = DateTime.wall(2027, 1, 8);

test.each<[AnswerLink, string, unknown]>([
  [{ destination: 'almanac', date: friday }, 'almanac_detail', friday],
  [{ destination: 'auspicious_day', activity: ' 入宅 ' }, 'auspicious_days', { activity: '入宅' }],
  [{ destination: 'auspicious_day', activity: ' ' }, 'auspicious', null],
  [{ destination: 'holiday', tab: 2 }, 'festivals', 'daysOff'],
  [{ destination: 'days_matter' }, 'special_days', 'birthday'],
  [{ destination: 'todo' }, 'assistant_module', 'todo'],
])('%j opens %s', (link, name, input) => {
  const open = vi.fn();
  openNavigationLink(new Services().provide(pageOpenerKey, { canOpen: () => true, open }), link);
  const [page, given] = open.mock.calls[0] ?? [];
  expect(page).toMatchObject({ name });
  expect(given).toEqual(
    typeof input === 'object' && input && !(input instanceof DateTime)
      ? expect.objectContaining(input)
      : input,
  );
});
