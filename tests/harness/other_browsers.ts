import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync, readdirSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { firefox } from 'playwright-core';
import type { TestContext } from 'vitest';
import { strayPause } from '../../src/ui_common/feedback/stray_presses.tsx';
import { freePort } from './free_port.ts';

interface Place {
  readonly x: number;
  readonly y: number;
}

/** What every browser can do that is steered from outside. */
interface Steering {
  open(address: string): Promise<void>;
  evaluate(script: string): Promise<unknown>;
  press(x: number, y: number): Promise<void>;
  write(text: string): Promise<void>;
  /** Turns the wheel over a place, by so many pixels. */
  scroll(place: Place, right: number, down: number): Promise<void>;
  picture(): Promise<Uint8Array>;
  end(): Promise<void>;
}

/** Somebody at a browser other than Chromium: sees texts, presses what has a name, and writes. */
export class Visitor implements AsyncDisposable {
  constructor(private readonly steering: Steering) {}

  open = (address: string) => this.steering.open(address);
  /**
   * Writes into the focused field. Latin letters only: Firefox inserts others without a key, and a field does not hear
   * of them.
   */
  write = (text: string) => this.steering.write(text);

  /** Asks the page. The question runs there, so it knows nothing from around it. */
  async ask<T, Args extends readonly unknown[]>(question: (...args: Args) => T, ...args: Args): Promise<T> {
    return (await this.steering.evaluate(`(${question})(...${JSON.stringify(args)})`)) as T;
  }

  /** Presses what has this name, as soon as it can be seen and nothing lies over it. */
  async press(name: string): Promise<void> {
    // Nobody presses sooner than this, and what has just moved takes no press.
    await wait(strayPause);
    const place = await this.find(name);
    await this.steering.press(place.x, place.y);
  }

  /** Waits until something has this name or says this text. */
  async see(name: string): Promise<void> {
    await this.find(name);
  }

  /** Turns the wheel over what has this name. */
  async scroll(name: string, right: number, down: number): Promise<void> {
    await this.steering.scroll(await this.find(name), right, down);
  }

  async takePicture(path: string): Promise<void> {
    await mkdir(dirname(path), { recursive: true });
    await writeFile(path, await this.steering.picture());
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.steering.end();
  }

  private async find(name: string): Promise<Place> {
    let last: Place | null = null;
    for (const end = Date.now() + 30_000; Date.now() < end; await wait(50)) {
      const place: Place | null = await this.ask(placeOf, name).catch(error => {
        if (error instanceof SilentBrowser) throw error;
        return null;
      });
      // What glides in is only pressed when it stands still.
      if (place && place.x === last?.x && place.y === last.y) return place;
      last = place;
    }
    const shown = await this.ask(() => document.body.textContent);
    throw new Error(`Nothing is called "${name}". The page says:\n${shown}`);
  }
}

/** The middle of what has this name, or just this text. Runs in the page. */
function placeOf(name: string): Place | null {
  const isCalled = (element: Element) =>
    element.getAttribute('aria-label') === name ||
    element.getAttribute('placeholder') === name ||
    (element.textContent?.trim() === name &&
      ![...element.children].some(child => child.textContent === name));
  for (const element of document.querySelectorAll('body *')) {
    if (!isCalled(element)) continue;
    const { left, top, width, height } = element.getBoundingClientRect();
    const place = { x: Math.round(left + width / 2), y: Math.round(top + height / 2) };
    const front = document.elementFromPoint(place.x, place.y);
    const isInFront = front && (element.contains(front) || front.contains(element));
    if (width > 0 && isInFront) return place;
  }
  return null;
}

const size = { width: 390, height: 844 };
/** The time limit for an answer, in milliseconds. None takes that long. */
const answerTime = 30_000;

/** Opens the Firefox of the system. Playwright steers it, but asks for something that only the newest one can do. */
export async function openFirefox(viewport = size): Promise<Visitor> {
  const browser = await firefox.launch({
    channel: 'moz-firefox',
    executablePath: programOf('firefox-esr', 'firefox'),
  });
  const { _connection: connection } = browser as unknown as Internals;
  const session = Object.getPrototypeOf(connection.toImpl(browser)._browserSession);
  const send = session.send;
  session.send = function sendKnown(this: unknown, method: string, ...rest: unknown[]) {
    return method === 'emulation.setMediaFeaturesOverride'
      ? Promise.resolve({})
      : send.call(this, method, ...rest);
  };
  const page = await (await browser.newContext({ viewport, locale: 'zh-CN' })).newPage();
  return new Visitor({
    open: async address => void (await page.goto(address)),
    evaluate: script => page.evaluate(script),
    press: (x, y) => page.mouse.click(x, y),
    write: text => page.keyboard.type(text),
    scroll: async ({ x, y }, right, down) => {
      await page.mouse.move(x, y);
      await page.mouse.wheel(right, down);
    },
    picture: () => page.screenshot(),
    end: () => browser.close(),
  });
}

interface Internals {
  readonly _connection: { toImpl(browser: unknown): { readonly _browserSession: object } };
}

/** Opens the engine of Safari, in the small browser that comes with it. Its window is at least 447 pixels wide. */
export async function openWebKit({ width, height } = size): Promise<Visitor> {
  const [driverPath, binary] = [programOf('WebKitWebDriver'), miniBrowser()];
  const [screen, display] = await startScreen();
  const port = await freePort();
  const driver = spawn(driverPath, [`--port=${port}`], {
    env: { ...process.env, DISPLAY: display, LANG: 'C.UTF-8', LANGUAGE: 'zh_CN' },
    stdio: 'ignore',
  });
  const stop = () => {
    for (const program of [driver, screen]) program.kill();
  };
  // Both end also when a test has run out of time.
  process.once('exit', stop);
  const ask = async (method: string, path: string, body?: object) => {
    const answer = await fetch(`http://127.0.0.1:${port}/session${path}`, {
      method,
      signal: AbortSignal.timeout(answerTime),
      ...(body && { body: JSON.stringify(body) }),
    }).catch(error => {
      throw error.name === 'TimeoutError'
        ? new SilentBrowser(`The browser does not answer: ${method} ${path}`)
        : error;
    });
    const { value } = (await answer.json()) as { value: unknown };
    if (!answer.ok) throw new Error(JSON.stringify(value));
    return value;
  };
  const options = { binary, args: ['--automation'] };
  const wanted = { capabilities: { alwaysMatch: { 'webkitgtk:browserOptions': options } } };
  const { sessionId } = (await untilReady(() => ask('POST', '', wanted))) as { sessionId: string };
  const tell = (path: string, body: object) => ask('POST', `/${sessionId}${path}`, body);
  // The bar of the window takes a part of its height.
  await tell('/window/rect', { x: 0, y: 0, width, height: height + 38 });
  const act = (type: string, actions: object[], parameters = {}) =>
    tell('/actions', { actions: [{ type, id: type, parameters, actions }] });
  let turned = { deltaX: 0, deltaY: 0 };
  return new Visitor({
    open: async url => void (await tell('/url', { url })),
    evaluate: script => tell('/execute/sync', { script: `return ${script}`, args: [] }),
    press: async (x, y) => {
      const press = [
        { type: 'pointerDown', button: 0 },
        { type: 'pointerUp', button: 0 },
      ];
      await act('pointer', [{ type: 'pointerMove', x, y, duration: 0 }, ...press], { pointerType: 'mouse' });
    },
    write: async text => {
      const keys = [...text].flatMap(value => ['keyDown', 'keyUp'].map(type => ({ type, value })));
      await act('key', keys);
    },
    scroll: async (place, right, down) => {
      // The wheel turns from where it was after the last time.
      turned = { deltaX: turned.deltaX + right, deltaY: turned.deltaY + down };
      await act('wheel', [{ type: 'scroll', ...place, ...turned, duration: 0 }]);
    },
    picture: async () => Buffer.from(String(await ask('GET', `/${sessionId}/screenshot`)), 'base64'),
    end: async () => {
      await ask('DELETE', `/${sessionId}`).catch(() => {});
      stop();
    },
  });
}

/** Starts a screen that nobody sees. */
async function startScreen(): Promise<[ChildProcess, string]> {
  const screen = spawn(programOf('Xvfb'), ['-displayfd', '1', '-screen', '0', '1400x1000x24'], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  const [number] = await once(screen.stdout, 'data');
  return [screen, `:${String(number).trim()}`];
}

async function untilReady<T>(ask: () => Promise<T>): Promise<T> {
  for (let tries = 0; ; tries++) {
    try {
      return await ask();
    } catch (error) {
      if (tries === 600 || !(error instanceof TypeError)) throw error;
      await wait(50);
    }
  }
}

function miniBrowser(): string {
  const libraries = readdirSync('/usr/lib', { recursive: false }).map(name => join('/usr/lib', String(name)));
  const places = libraries.flatMap(folder =>
    ['4.1', '4.0', '6.0'].map(v => `${folder}/webkit2gtk-${v}/MiniBrowser`),
  );
  return places.find(existsSync) ?? missing('MiniBrowser');
}

function programOf(...names: string[]): string {
  const found = names.map(name => `/usr/bin/${name}`).find(existsSync);
  return found ?? missing(names[0] ?? '');
}

/** Thrown when the engine of Safari has stopped answering for good, as it sometimes does. */
class SilentBrowser extends Error {}

/** Lets a test begin anew with another browser when one has stopped answering. */
export const oneMoreBrowser = { count: 1, condition: /^The browser does not answer/ };

class MissingBrowser extends Error {}

/** Opens a browser. Not every developer has all of them: without one, its test is skipped. */
export async function openIfThere(
  openBrowser: () => Promise<Visitor>,
  skip: TestContext['skip'],
): Promise<Visitor> {
  return openBrowser().catch(error => {
    if (error instanceof MissingBrowser && !process.env.CI) skip(error.message);
    throw error;
  });
}

function missing(program: string): never {
  throw new MissingBrowser(
    `${program} is missing. On Debian: apt-get install firefox-esr webkit2gtk-driver xvfb`,
  );
}
