/*
 * Plays the desktop's side of the session bus against a PanelIcon, without a real bus. Panel
 * records the methods that the icon calls, announces its own coming and going as a change of
 * owner, and passes calls to the handler that the icon has added in its constructor. The first
 * test follows how the icon registers and gives its name back; the second sends presses and menu
 * events and reads the replies.
 */
import { EventEmitter } from 'node:events';
import { Message, MessageType, type Variant } from 'dbus-next';
import { expect, test, vi } from 'vitest';
import { PanelIcon } from './panel_icon.ts';

const watcher = 'org.kde.StatusNotifierWatcher';
const item = 'org.kde.StatusNotifierItem';
const menu = 'com.canonical.dbusmenu';

/** A session bus with one panel, which comes and goes. */
class Panel extends EventEmitter {
  isThere = false;
  /** What the icon has asked of the bus and of the panel. */
  readonly heard: string[] = [];
  private handle: (call: Message) => boolean = () => false;
  private readonly replies: Message[] = [];

  /**
   * Records the call before it can fail, so heard also holds calls to an absent panel. The boolean
   * is the answer to NameHasOwner; PanelIcon does not read the replies to its other calls.
   */
  async call(call: Message): Promise<Message> {
    this.heard.push(call.member);
    if (call.destination === watcher && !this.isThere) throw new Error('Nobody has this name');
    return Message.newMethodReturn(call, 'b', [this.isThere]);
  }

  addMethodHandler(handle: (call: Message) => boolean): void {
    this.handle = handle;
  }

  send(reply: Message): void {
    this.replies.push(reply);
  }

  ask(face: string, member: string, ...body: unknown[]): unknown {
    const call = new Message({ path: '/', interface: face, member, body, sender: ':1.2' });
    // The handler sends its reply before it returns true, so the last reply belongs to this call.
    expect(this.handle(call), member).toBe(true);
    return this.replies.at(-1)?.body[0];
  }

  turn(isThere: boolean): void {
    this.isThere = isThere;
    const body = [watcher, '', isThere ? ':1.2' : ''];
    this.emit('message', { type: MessageType.SIGNAL, member: 'NameOwnerChanged', body });
  }
}

function openIcon() {
  const panel = new Panel();
  const presses = { openCalendar: vi.fn(), openApp: vi.fn(), quit: vi.fn() };
  return { panel, presses, icon: new PanelIcon(panel, [[1, 1, Buffer.alloc(4)]], presses) };
}

test('the icon comes with the panel, also with the next one, and goes when it is switched off', async () => {
  const { panel, icon } = openIcon();
  icon.show(true);
  await icon.start();
  expect(icon.hasPlace).toBe(false);
  const registrations = () => panel.heard.filter(call => call === 'RegisterStatusNotifierItem').length;
  expect(registrations()).toBe(0);
  for (const times of [1, 2]) {
    panel.turn(true);
    // The icon reaches call without waiting for anything, so its registration is in heard as soon
    // as turn returns.
    expect([icon.hasPlace, registrations()]).toEqual([true, times]);
    panel.turn(false);
  }
  panel.turn(true);
  icon.show(false);
  // The panel is still there, so hasPlace stays true; only the name is given back.
  expect([icon.hasPlace, panel.heard.at(-1)]).toEqual([true, 'ReleaseName']);
});

test('a press opens the calendar at its place, and the menu does what it says', () => {
  const { panel, presses } = openIcon();
  panel.ask(item, 'Activate', 1201, 14);
  // Some desktops tell no place.
  panel.ask(item, 'Activate', 0, 0);
  expect(presses.openCalendar.mock.calls).toEqual([[{ x: 1201, y: 14 }], [null]]);

  const properties = panel.ask('org.freedesktop.DBus.Properties', 'GetAll', item) as Record<string, Variant>;
  expect(properties).toMatchObject({ Title: { value: 'Corvel日历' }, Menu: { value: '/Menu' } });
  panel.ask(menu, 'GetLayout', 0, -1, []);
  const entries = panel.ask(menu, 'GetGroupProperties', [], []) as [number, Record<string, Variant>][];
  // Finds the number of an entry by its label. A label that is not there gives no number, and then
  // nothing is pressed.
  const press = (label: string) =>
    panel.ask(menu, 'Event', entries.find(([, { label: own }]) => own?.value === label)?.[0], 'clicked');
  press('打开Corvel日历');
  expect([presses.openApp.mock.calls.length, presses.quit.mock.calls.length]).toEqual([1, 0]);
  press('退出');
  expect(presses.quit).toHaveBeenCalledOnce();
});
