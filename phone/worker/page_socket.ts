import type { Socket } from '../../src/platform/remote/peer.ts';

/** The way to the page that has started this worker. It ends with the page, and the worker with it. */
export const pageSocket: Socket = {
  send: message => postMessage(message.buffer, [message.buffer]),
  close,
  addEventListener(type: string, listener: (event: { readonly data: unknown }) => void) {
    if (type !== 'message') return;
    addEventListener('message', event => {
      if (event.data instanceof ArrayBuffer) listener(event);
    });
  },
};

/** Says what the next page is to show. Its worker has to know that as it starts, and hears of it by its name. */
export function tellNextPage(place: string): void {
  postMessage(place);
}

/** Calls when the page is hidden or seen again, which it says by a plain text. */
export function listenForSight(changed: (isHidden: boolean) => void): void {
  addEventListener('message', ({ data }) => {
    if (typeof data === 'string') changed(data === 'hidden');
  });
}
