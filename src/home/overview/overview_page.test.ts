/*
 * Tests the state behind the page without rendering it, over services started on a test device.
 * The clock begins at 23:59 on 6 January 2027, so that one minute is enough to cross midnight.
 * `openPage` attaches the state by hand and hands out `leave` to end that again.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { greetingAt } from './greeting.ts';
import { OverviewPageState } from './overview_page.ts';
import { QuickCreateState } from './quick_create.ts';

let device: TestDevice;
let services: Services;
const january = (day: number) => DateTime.wall(2027, 1, day);

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: january(6).with({ hour: 23, minute: 59 }) });
  services = await startServices(device);
});
afterEach(() => device.dispose());

function openPage() {
  // These dialogs answer at once and change nothing; the tests call the methods of the page
  // directly.
  const dialogs = { addCards: async () => null, configure: async () => {}, showMenu: async () => null };
  const page = new OverviewPageState({ services, dialogs });
  const leave = page.attach(() => {});
  const cards = () => page.board.items.map(({ kind }) => kind).join(' ');
  // Throws for a missing kind, so that a different default layout fails here by name and not later
  // on an undefined card.
  const card = (kind: string) => {
    const found = page.board.items.find(item => item.kind === kind);
    if (!found) throw new Error(`no ${kind}`);
    return found;
  };
  return { page, leave, cards, card };
}

test.each([
  [0, '深夜好'],
  [4, '深夜好'],
  [5, '早上好'],
  [11, '中午好'],
  [13, '中午好'],
  [14, '下午好'],
  [18, '晚上好'],
])('at %i it says %s', (hour, greeting) => {
  // At minute 59 the rows for 4 and 13 check the end of an hour, 4:59 and 13:59, when the greeting
  // must not have moved on yet.
  expect(greetingAt(january(6).with({ hour, minute: 59 }))).toBe(`${greeting} · 农历冬月廿九`);
});

test('撤销 takes back what was done last, and goes when the page is left', () => {
  const { page, leave, cards, card } = openPage();
  const { toast } = services.get(toastCenterKey);
  page.remove(card('dates'));
  page.remove(card('notes'));
  expect(toast.value?.text).toBe('已移除便签 · 中号');
  toast.value?.action?.run();
  // Only the later removal is taken back: the notes return, while the dates stay away.
  expect(cards()).toBe('calendar agenda todo weather notes');

  page.reset();
  toast.value?.action?.run();
  expect(cards()).toBe('calendar agenda todo weather notes');
  page.remove(card('agenda'));
  leave();
  // Leaving takes the toast away but does not undo anything, so the agenda stays removed.
  expect([toast.value, cards()]).toEqual([null, 'calendar todo weather notes']);
});

test('after midnight a card shows the new day, or the one that the user chose', () => {
  const { page, card } = openPage();
  const calendar = card('calendar');
  const chosen = () => page.board.dateOf(calendar);
  page.setDate(calendar, january(6));
  // Choosing the present day is stored as null, which lets the card go on following the days.
  expect(chosen()).toBe(null);
  page.setDate(calendar, january(8));
  // One minute leads to 0:00 on the 7th, where the 8th is still ahead and stays chosen. The 24
  // hours after that lead to 0:00 on the 8th.
  device.clock.advance(60_000);
  expect(chosen()).toEqual(january(8));
  // The chosen day has become the present one, and the card goes on with it.
  device.clock.advance(24 * 60 * 60_000);
  expect(chosen()).toBe(null);
});

test('a typed plan stays until something was made of it', async () => {
  const plan = new QuickCreateState({ services });
  // Each opened editor leaves its `resolve` here, so the test decides when it closes and with what
  // answer.
  const answers: ((isSaved: boolean) => void)[] = [];
  const open = vi.spyOn(services.get(itemEditorKey), 'showEventEditor');
  open.mockImplementation(() => new Promise(resolve => answers.push(resolve)));
  const close = async (isSaved: boolean) => {
    const opened = plan.openEditor();
    // A second press opens nothing more.
    void plan.openEditor();
    // The answer is already there, because `openEditor` runs up to the call of the editor without
    // waiting.
    answers.shift()?.(isSaved);
    await opened;
  };

  plan.write('今天下午三点开会');
  plan.chooseKind('todo');
  await close(false);
  expect(plan.sentence).toBe('今天下午三点开会');
  // The next window has it as well.
  expect(new QuickCreateState({ services }).sentence).toBe('今天下午三点开会');
  await close(true);
  expect(plan.sentence).toBe('');
  // Two calls, although `openEditor` ran four times: the second press of each round was ignored.
  expect(open.mock.calls).toEqual(Array(2).fill([{ tab: 'todo', text: '今天下午三点开会' }]));
});
