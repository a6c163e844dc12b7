import type { Page } from 'playwright-core';
import { openWindow } from '../../host/testing/open_window.ts';
import type { Device } from '../../src/platform/device.ts';
import type { Socket } from '../../src/platform/remote/peer.ts';
import { startPhoneServer } from '../servers/phone_server.ts';
import { openPage } from './browser.ts';

export interface PhoneTab extends Device {
  readonly page: Page;
  /** Tells the page whether the user looks at it. */
  look(isSeen: boolean): Promise<void>;
}

/** Opens a window whose code runs here, and whose device is the worker of a page in the browser. */
export async function openPhoneDevice(): Promise<Device & AsyncDisposable> {
  const server = await startPhoneServer();
  // Each server has another port, and so the browser keeps nothing for it yet.
  const tab = await openPhoneTab(server.address);
  return {
    ...tab,
    async [Symbol.asyncDispose]() {
      await tab.page.close();
      server[Symbol.dispose]();
    },
  };
}

export async function openPhoneTab(url: string): Promise<PhoneTab> {
  return phoneTabOn(await openPage({ app: { url }, path: '/blank' }));
}

/** The device of a page, which has no scripts of its own. */
export async function phoneTabOn(page: Page): Promise<PhoneTab> {
  const device = await openWindow({ createSocket: () => workerOf(page), countersign: '' });
  const look = (isSeen: boolean) => page.evaluate(word => say(word), isSeen ? 'shown' : 'hidden');
  return { ...device, page, look };
}

function workerOf(page: Page): Socket {
  const heard = new EventTarget();
  const started = page
    .exposeFunction('hear', (data: number[]) => {
      heard.dispatchEvent(new MessageEvent('message', { data: new Uint8Array(data).buffer }));
    })
    .then(() =>
      page.evaluate(() => {
        const worker = new Worker('/phone/worker.js', { type: 'module' });
        worker.onmessage = ({ data }) => hear([...new Uint8Array(data)]);
        const sent = (data: string | number[]) =>
          typeof data === 'string' ? data : new Uint8Array(data).buffer;
        Object.assign(window, {
          say: (data: string | number[]) => worker.postMessage(sent(data)),
        });
        document.addEventListener('visibilitychange', () => say(document.hidden ? 'hidden' : 'shown'));
      }),
    );
  const send = async (message: Uint8Array) => {
    await started;
    await page.evaluate(data => say(data), [...message]);
  };
  queueMicrotask(() => heard.dispatchEvent(new MessageEvent('message', { data: '' })));
  return {
    // The last words may find no page.
    send: message => void send(message).catch(() => {}),
    close() {},
    addEventListener: (type: string, listener: (event: never) => void) =>
      heard.addEventListener(type, event => listener(event as never)),
  };
}

/** These exist in the page. */
declare function hear(data: number[]): void;
declare function say(data: string | number[]): void;
