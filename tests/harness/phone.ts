import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { rm } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { type BrowserContext, type CDPSession, chromium, type Page, type Worker } from 'playwright-core';
import type { PushServer } from '../servers/push_server.ts';
import { browserOfTests, patience, phone as size } from './browser.ts';

interface PhoneNeeds {
  /** The address of the app, as the service hands it out. */
  readonly address: string;
  /** The folder of the browser, with all that the phone remembers. */
  readonly folder: string;
  /** Cuts the way to the service, and gives what opens it again. */
  readonly cutOff: () => () => void;
  /** The push service. Without one the phone cannot be reached by pushes. */
  readonly pushes?: PushServer;
  /** Whether the phone has a window on the desktop. */
  readonly isSeen?: boolean;
}

/** What the app has handed to the share sheet. */
interface Shared {
  readonly title: string;
  readonly text: string;
  readonly files: readonly { readonly name: string; readonly bytes: Uint8Array }[];
}

/** A browser of its own that takes itself for a phone. Its first tab is the home screen. */
export class Phone {
  readonly shared: Shared[] = [];
  /** Whether the user closes the share sheet without a choice. */
  cancelsSharing = false;
  private isSubscribed = false;
  private arriving = Promise.resolve();
  private readonly reconnects: (() => void)[] = [];

  private constructor(
    private readonly needs: PhoneNeeds,
    private running: RunningBrowser,
  ) {}

  static async start(needs: PhoneNeeds): Promise<Phone> {
    const phone = new Phone(needs, await startBrowser(needs));
    if (needs.pushes) needs.pushes.deliver = text => phone.push(text);
    await phone.prepare();
    return phone;
  }

  /** The pages of the app, the last opened one last. */
  get pages(): readonly Page[] {
    return this.running.context.pages().filter(page => page.url().startsWith(this.needs.address));
  }

  /** Opens the app in a tab of its own. */
  async open(path = '/'): Promise<Page> {
    const { context, shapes } = this.running;
    const page = await context.newPage();
    await shapes.get(page);
    await page.bringToFront();
    await page.goto(this.needs.address + path);
    // On a busy machine, the home screen may have come back meanwhile.
    await page.bringToFront();
    return page;
  }

  /** Closes all pages of the app. The browser stays. */
  async close(): Promise<void> {
    for (const page of this.pages) await page.close();
  }

  /** Shows the home screen. Pages of the app stay behind it. */
  async showHomeScreen(): Promise<void> {
    await this.running.home.bringToFront();
  }

  /** Freezes the pages that nobody sees, as the browser does after a while. */
  async freeze(): Promise<void> {
    await this.showHomeScreen();
    // No browser freezes a page as soon as this.
    await wait(1_000);
    for (const page of this.pages) await this.setState(page, 'frozen');
  }

  /** Shows a page again. */
  async show(page: Page): Promise<void> {
    await this.setState(page, 'active');
    await page.bringToFront();
  }

  /** Cuts the phone off, or connects it again. Meanwhile no request gets through, and pushes wait. */
  async fly(isFlying: boolean): Promise<void> {
    const { cutOff, pushes } = this.needs;
    for (const reconnect of this.reconnects.splice(0)) reconnect();
    if (isFlying) this.reconnects.push(cutOff(), ...(pushes ? [pushes.cutOff()] : []));
    // This lets pages hear of it, too.
    await this.running.context.setOffline(isFlying);
    if (isFlying) return;
    // Where there is no service worker yet, nobody hears of this.
    const sync = { tag: 'unsent_reminders', lastChance: false };
    this.say('ServiceWorker.dispatchSyncEvent', sync).catch(() => {});
  }

  private async push(data: string): Promise<void> {
    if (!this.isSubscribed) return;
    this.arriving = this.arriving.then(async () => {
      const worker = await this.wakeServiceWorker();
      await worker.evaluate(awaitNotice);
      await this.say('ServiceWorker.deliverPushMessage', { data });
      await worker.evaluate(() => nextNotice);
    });
    await this.arriving;
  }

  /** Says to the service worker what browsers say. */
  private async say(
    event: 'ServiceWorker.deliverPushMessage' | 'ServiceWorker.dispatchSyncEvent',
    words: object,
  ): Promise<void> {
    const { registrationId, session } = this.running;
    const worker = { origin: this.needs.address, registrationId: await registrationId };
    await session.send(event, { ...worker, ...words } as never);
  }

  /** The notices that the phone shows. */
  async notices(): Promise<readonly string[]> {
    // Chromium forgets one that comes while it is asked for the others.
    await this.arriving;
    const worker = await this.wakeServiceWorker();
    return worker.evaluate(async () => {
      const notices = await registration.getNotifications();
      return notices.map(({ title, body }) => `${title} ${body}`.trim());
    });
  }

  /** Presses the notice with this title. */
  async press(title: string): Promise<void> {
    const worker = await this.wakeServiceWorker();
    const path = await worker.evaluate(pressNotice, title);
    const front = this.pages.at(-1);
    if (path !== null) await this.open(path);
    else if (front) await this.show(front);
  }

  /** Ends the browser by force, and starts it anew. */
  async restart(): Promise<void> {
    await this.end();
    this.running = await startBrowser(this.needs);
    await this.prepare();
    if (this.reconnects.length > 0) await this.running.context.setOffline(true);
  }

  async end(): Promise<void> {
    const { process: browser } = this.running;
    const ended = once(browser, 'exit');
    browser.kill('SIGKILL');
    await ended;
  }

  private async wakeServiceWorker(): Promise<Worker> {
    const { context, session } = this.running;
    await session.send('ServiceWorker.startWorker', { scopeURL: `${this.needs.address}/` });
    return context.serviceWorkers().at(-1) ?? context.waitForEvent('serviceworker');
  }

  private async setState(page: Page, state: 'frozen' | 'active'): Promise<void> {
    const shape = await this.running.shapes.get(page);
    await shape?.send('Page.setWebLifecycleState', { state });
  }

  private async prepare(): Promise<void> {
    const { context } = this.running;
    await context.grantPermissions(['notifications'], { origin: this.needs.address });
    await context.exposeFunction('takeShared', ({ files, ...shared }: SentShared) => {
      if (this.cancelsSharing) return false;
      const received = files.map(({ name, bytes }) => ({ name, bytes: Uint8Array.from(bytes) }));
      this.shared.push({ ...shared, files: received });
      return true;
    });
    await context.addInitScript(standInForSharing);
    await context.exposeFunction('subscribed', (change = this.isSubscribed) => {
      this.isSubscribed = change;
      return change;
    });
    await context.addInitScript(standInForPushes, this.needs.pushes?.subscription());
  }
}

interface RunningBrowser {
  readonly process: ChildProcess;
  readonly context: BrowserContext;
  readonly home: Page;
  readonly session: CDPSession;
  /** The id of the app's service worker, as soon as there is one. */
  readonly registrationId: Promise<string>;
  /** The sessions that give each page the shape of a phone. That lasts as long as its session. */
  readonly shapes: ReadonlyMap<Page, Promise<CDPSession>>;
}

async function startBrowser({ folder, isSeen = false }: PhoneNeeds): Promise<RunningBrowser> {
  // The last browser may have been ended by force.
  await rm(join(folder, 'SingletonLock'), { force: true });
  const options = [
    `--user-data-dir=${folder}`,
    '--remote-debugging-port=0',
    '--lang=zh-CN',
    '--accept-lang=zh-CN',
    '--no-first-run',
    '--no-default-browser-check',
    `--window-size=${size.width},${size.height}`,
    ...(isSeen ? [] : ['--headless']),
    // Chromium starts for the superuser only without its sandbox.
    ...(process.getuid?.() === 0 ? ['--no-sandbox'] : []),
    'about:blank',
  ];
  const program = browserOfTests();
  const child = spawn(program, options, { stdio: ['ignore', 'ignore', 'pipe'] });
  const address = await new Promise<string>((resolve, reject) => {
    let output = '';
    child.stderr.setEncoding('utf8').on('data', text => {
      output += text;
      const found = /DevTools listening on (\S+)/.exec(output);
      if (found?.[1]) resolve(found[1]);
    });
    child.once('exit', () => reject(new Error(`The browser did not start:\n${output}`)));
  });
  const [context] = (await chromium.connectOverCDP(address)).contexts();
  const [home] = context?.pages() ?? [];
  if (!context || !home) throw new Error('The browser has no window');
  context.setDefaultTimeout(patience);
  const shapes = new Map<Page, Promise<CDPSession>>();
  context.on('page', page => shapes.set(page, shapePage(context, page)));
  const session = await context.newCDPSession(home);
  const registrationId = new Promise<string>(resolve =>
    session.on('ServiceWorker.workerRegistrationUpdated', ({ registrations }) => {
      for (const { registrationId, isDeleted } of registrations) if (!isDeleted) resolve(registrationId);
    }),
  );
  await session.send('ServiceWorker.enable');
  return { process: child, context, home, session, registrationId, shapes };
}

async function shapePage(context: BrowserContext, page: Page): Promise<CDPSession> {
  const session = await context.newCDPSession(page);
  const { width, height } = size;
  const metrics = { width, height, deviceScaleFactor: 2, mobile: true };
  await session.send('Emulation.setDeviceMetricsOverride', metrics);
  await session.send('Emulation.setTouchEmulationEnabled', { enabled: true, maxTouchPoints: 5 });
  await session.send('Emulation.setScrollbarsHidden', { hidden: true });
  await letBeHidden(page);
  return session;
}

/**
 * Lets a page be hidden. Playwright makes each tab believe that it is in front: such a one is never hidden, nor can it
 * be frozen.
 */
async function letBeHidden(page: Page): Promise<void> {
  const { _connection: connection } = page as unknown as Internals;
  const session = connection.toImpl(page).delegate._mainFrameSession._client;
  await session.send('Emulation.setFocusEmulationEnabled', { enabled: false });
}

interface Internals {
  readonly _connection: {
    toImpl(page: Page): {
      readonly delegate: { readonly _mainFrameSession: { readonly _client: Pick<CDPSession, 'send'> } };
    };
  };
}

interface SentShared extends Omit<Shared, 'files'> {
  readonly files: readonly { readonly name: string; readonly bytes: readonly number[] }[];
}

/** Takes what is shared. Runs in each page: browsers on the desktop have no share sheet. */
function standInForSharing(): void {
  Object.assign(Navigator.prototype, {
    canShare: () => true,
    async share({ title = '', text = '', url = '', files = [] }: ShareData) {
      const sent = files.map(async file => ({
        name: file.name,
        bytes: [...new Uint8Array(await file.arrayBuffer())],
      }));
      const isTaken = await takeShared({ title, text: text + url, files: await Promise.all(sent) });
      if (!isTaken) throw new DOMException('Share canceled', 'AbortError');
    },
  });
}

/** Exists in the page. */
declare function takeShared(shared: SentShared): Promise<boolean>;

/** Stands in for the push service of the browser, which is out of reach. Runs in each page. */
function standInForPushes(subscription?: PushSubscriptionJSON): void {
  const bytesOf = (text = '') =>
    Uint8Array.from(atob(text.replaceAll('-', '+').replaceAll('_', '/')), letter => letter.charCodeAt(0))
      .buffer;
  const made = {
    endpoint: subscription?.endpoint,
    expirationTime: null,
    options: {},
    getKey: (name: string) => bytesOf(subscription?.keys?.[name]),
    toJSON: () => subscription,
    unsubscribe: () => subscribed(false).then(() => true),
  };
  Object.assign(PushManager.prototype, {
    async subscribe() {
      if (!subscription) throw new DOMException('No push service', 'AbortError');
      await subscribed(true);
      return made;
    },
    getSubscription: async () => ((await subscribed()) ? made : null),
  });
}

declare function subscribed(change?: boolean): Promise<boolean>;

/**
 * Presses a notice. Runs in the service worker, and gives what that wants to open: browsers let it do so only after a
 * real press.
 */
async function pressNotice(title: string): Promise<string | null> {
  const notification = (await registration.getNotifications()).find(notice => notice.title.includes(title));
  if (!notification) throw new Error('There is no such notice');
  let path: string | null = null;
  clients.openWindow = async address => {
    const { pathname, search, hash } = new URL(address, location.href);
    path = pathname + search + hash;
    return null;
  };
  WindowClient.prototype.focus = async function focus() {
    return this;
  };
  const work: unknown[] = [];
  const press = new NotificationEvent('notificationclick', { notification });
  Object.defineProperty(press, 'waitUntil', { value: (done: unknown) => work.push(done) });
  dispatchEvent(press);
  await Promise.all(work);
  return path;
}

/** Notes when the next notice is shown. Runs in the service worker. */
function awaitNotice(): void {
  const show = registration.showNotification;
  const shown = new Promise<void>(resolve => {
    registration.showNotification = async (...notice) => {
      registration.showNotification = show;
      await show.apply(registration, notice);
      resolve();
    };
  });
  Object.assign(globalThis, { nextNotice: shown });
}

/** These exist in the service worker. */
declare const nextNotice: Promise<void>;
declare const registration: ServiceWorkerRegistration;
declare const clients: { openWindow(address: string): Promise<unknown> };
declare const WindowClient: { readonly prototype: { focus(): Promise<unknown> } };
declare const NotificationEvent: new (name: string, options: { notification: Notification }) => Event;
