/*
 * Answers a panel's questions about the icon and its menu over D-Bus, and turns its calls into
 * presses. The constructor attaches the listeners; start then subscribes to changes of the
 * watcher's owner and asks whether it has one now. Signal and reply both lead to follow, which
 * registers the icon when a panel is there and the icon is switched on, as show does through it.
 * Incoming calls go from handle to answer, which looks up properties, describes the menu or runs a
 * press, and handle sends the result back.
 */
import { Message, MessageType, Variant } from 'dbus-next';
import type { Pixmap } from './icon_pixmaps.ts';
import { appName, menuEntries, type TrayIcon, type TrayPresses } from './tray_icon.ts';

const bus = 'org.freedesktop.DBus';
const watcher = 'org.kde.StatusNotifierWatcher';
const item = 'org.kde.StatusNotifierItem';
const menu = 'com.canonical.dbusmenu';
const menuPath = '/Menu';

/** What the icon needs of the session bus. */
interface SessionBus {
  call(call: Message): Promise<Message | null>;
  send(reply: Message): void;
  addMethodHandler(handle: (call: Message) => boolean): void;
  on(event: 'message', heard: (message: Message) => void): unknown;
}

type Properties = Readonly<Record<string, Variant>>;
/** What a call gives, after the signature of its values. */
type Answer = readonly [signature: string, ...values: unknown[]];

/** An icon in the panel of a Linux desktop. The panel asks for all of it over the session bus. */
export class PanelIcon implements TrayIcon {
  hasPlace = false;
  private isShown = false;
  /**
   * The process number keeps the names of two running apps apart. The same name must go to
   * RequestName, the registration and ReleaseName.
   */
  private readonly name = `${item}-${process.pid}-1`;
  private readonly properties: Readonly<Record<string, Properties>>;

  constructor(
    private readonly session: SessionBus,
    pixmaps: readonly Pixmap[],
    private readonly presses: TrayPresses,
  ) {
    this.properties = {
      [item]: {
        Category: new Variant('s', 'ApplicationStatus'),
        Id: new Variant('s', 'corvel-calendar'),
        Title: new Variant('s', appName),
        ToolTip: new Variant('(sa(iiay)ss)', ['', [], appName, '']),
        Status: new Variant('s', 'Active'),
        IconName: new Variant('s', ''),
        IconPixmap: new Variant('a(iiay)', pixmaps),
        ItemIsMenu: new Variant('b', false),
        Menu: new Variant('o', menuPath),
      },
      [menu]: { Version: new Variant('u', 3), Status: new Variant('s', 'normal') },
    };
    session.addMethodHandler((call: Message) => this.handle(call));
    session.on('message', ({ type, member, body }) => {
      if (type === MessageType.SIGNAL && member === 'NameOwnerChanged' && body[0] === watcher) {
        this.follow(body[2] !== '');
      }
    });
  }

  /** Follows the panel from now on: it may come later, and a restarted one knows nothing of its icons. */
  async start(): Promise<void> {
    const rule = `type='signal',sender='${bus}',member='NameOwnerChanged',arg0='${watcher}'`;
    // Subscribes before it asks, so that a panel that comes between the two calls is not missed.
    await this.ask(bus, 'AddMatch', 's', rule);
    const reply = await this.ask(bus, 'NameHasOwner', 's', watcher);
    this.follow(reply?.body[0] === true);
  }

  show(isShown: boolean): void {
    if (isShown === this.isShown) return;
    this.isShown = isShown;
    // The panel drops the icon together with its name.
    if (isShown) this.tell(bus, 'RequestName', 'su', this.name, 0);
    else this.tell(bus, 'ReleaseName', 's', this.name);
    // The panel has not changed, but an icon that was just switched on must still register with
    // it. RequestName has been issued by then, so the name is asked for before it is registered.
    this.follow(this.hasPlace);
  }

  private follow(hasPlace: boolean): void {
    this.hasPlace = hasPlace;
    if (hasPlace && this.isShown) this.tell(watcher, 'RegisterStatusNotifierItem', 's', this.name);
  }

  private handle(call: Message): boolean {
    const answer = this.answer(`${call.interface}.${call.member}`, call.body);
    if (!answer) return false;
    const [signature, ...values] = answer;
    this.session.send(Message.newMethodReturn(call, signature, values));
    return true;
  }

  private answer(method: string, values: readonly unknown[]): Answer | null {
    switch (method) {
      case `${bus}.Properties.GetAll`:
        return ['a{sv}', this.properties[String(values[0])] ?? {}];
      case `${bus}.Properties.Get`: {
        const value = this.properties[String(values[0])]?.[String(values[1])];
        return value ? ['v', value] : null;
      }
      case `${item}.Activate`: {
        // Only two zeros, or no values, count as no place: 0 and 14, at the left edge, still give
        // { x: 0, y: 14 }.
        const [x, y] = values.map(Number);
        // Some desktops tell no place, and say so with zeros.
        this.presses.openCalendar(x || y ? { x: x ?? 0, y: y ?? 0 } : null);
        return [''];
      }
      case `${menu}.GetLayout`:
        // The 1 is the revision of the menu. It can stay the same because the entries do not
        // change while the app runs.
        return ['u(ia{sv}av)', 1, layoutOf(Number(values[0]))];
      case `${menu}.GetGroupProperties`:
        // Gives the properties of all entries, whatever numbers were asked for.
        return ['a(ia{sv})', menuEntries.map((_, index) => [index + 1, entryProperties(index + 1)])];
      case `${menu}.AboutToShow`:
        return ['b', false];
      case `${menu}.Event`:
        this.choose(values);
        return [''];
      case `${menu}.EventGroup`:
        for (const event of values[0] as readonly (readonly unknown[])[]) this.choose(event);
        return ['ai', []];
      default:
        return null;
    }
  }

  private choose([id, event]: readonly unknown[]): void {
    // Entries count from 1, since 0 is the menu itself: 2 finds index 1, which quits, while 0
    // looks at index -1 and finds nothing. Events other than a click are ignored.
    const entry = event === 'clicked' && menuEntries[Number(id) - 1];
    if (entry) this.presses[entry.press]();
  }

  /**
   * For calls whose reply nobody needs. It may drop the promise, because ask turns a failed call
   * into null instead of rejecting.
   */
  private tell(...call: Parameters<PanelIcon['ask']>): void {
    void this.ask(...call);
  }

  /** Calls a method. Null when nobody answers: the panel may just have ended. */
  private async ask(
    destination: string,
    member: string,
    signature: string,
    ...body: unknown[]
  ): Promise<Message | null> {
    // The watcher has a short path of its own. For the bus the path follows from the name:
    // /org/freedesktop/DBus.
    const path = `/${destination === watcher ? 'StatusNotifierWatcher' : destination.replaceAll('.', '/')}`;
    const call = new Message({ destination, path, interface: destination, member, signature, body });
    return this.session.call(call).catch(() => null);
  }
}

/** An entry of the menu by its number. The menu as a whole has the number 0. */
function layoutOf(id: number): readonly [id: number, properties: Properties, entries: readonly Variant[]] {
  if (id > 0) return [id, entryProperties(id), []];
  // Each entry is wrapped in a variant, as the signature wants an array of these. The calls go one
  // level deep, because numbers above 0 return at once: here they are 1 and 2.
  const entries = menuEntries.map((_, index) => new Variant('(ia{sv}av)', layoutOf(index + 1)));
  return [0, { 'children-display': new Variant('s', 'submenu') }, entries];
}

function entryProperties(id: number): Properties {
  return { label: new Variant('s', menuEntries[id - 1]?.label ?? '') };
}
