import { DisconnectedError } from './disconnected_error.ts';
import { decodeMessage, encodeMessage } from './message_codec.ts';
import { fromSentError, type SentError, toSentError } from './sent_error.ts';

/** The part of a WebSocket that browsers and the host's `ws` have in common. */
export interface Socket {
  send(message: Uint8Array<ArrayBuffer>): void;
  close(): void;
  addEventListener(
    type: 'message',
    listener: (event: { readonly data: unknown }) => void,
    options?: { readonly once: boolean },
  ): void;
  addEventListener(type: 'open' | 'close' | 'error', listener: () => void): void;
}

type Message =
  | { readonly call: number; readonly method: string; readonly values: readonly unknown[] }
  | { readonly reply: number; readonly value?: unknown }
  | { readonly reply: number; readonly error: SentError };

interface Waiting {
  resolve(value: unknown): void;
  reject(error: Error): void;
}

/**
 * One end of a connection, on which both ends can call each other. Calls arrive in the order in which they were made,
 * and each is answered as soon as it is done.
 */
export class Peer<There extends object> {
  readonly there = callsThrough<There>((method, values) => this.call(method, values));
  private readonly waiting = new Map<number, Waiting>();
  private calls = 0;
  private isClosed = false;

  /** `here` are the methods that the other end can call: only its own ones, none that it inherits. */
  constructor(
    private readonly socket: Socket,
    private readonly here: object,
  ) {
    socket.addEventListener('message', event => this.receive(event.data));
    socket.addEventListener('close', () => this.end());
  }

  call(method: string, values: readonly unknown[]): Promise<unknown> {
    return new Promise((resolve, reject) => {
      if (this.isClosed) throw new DisconnectedError();
      const call = this.calls++;
      // Missing arguments at the end are cut off, since JSON would turn them into null.
      const given = values.slice(0, values.findLastIndex(value => value !== undefined) + 1);
      this.post({ call, method, values: given });
      this.waiting.set(call, { resolve, reject });
    });
  }

  private receive(data: unknown): void {
    try {
      if (!(data instanceof ArrayBuffer)) throw new TypeError('Not a message');
      // Not checked further: both ends are of one build, as the host serves the page that it talks to.
      const message = decodeMessage(data) as Message;
      if ('call' in message) void this.answer(message.call, message.method, message.values);
      else this.settle(message.reply, message);
    } catch (error) {
      console.error('[Peer]', error);
      this.socket.close();
    }
  }

  private async answer(call: number, method: string, values: readonly unknown[]): Promise<void> {
    try {
      const answer: unknown = Object.hasOwn(this.here, method) ? Reflect.get(this.here, method) : null;
      if (typeof answer !== 'function') throw new TypeError(`No call ${method}`);
      this.post({ reply: call, value: await answer(...values) });
    } catch (error) {
      this.post({ reply: call, error: toSentError(error) });
    }
  }

  private settle(call: number, outcome: { value?: unknown } | { error: SentError }): void {
    const waiting = this.waiting.get(call);
    this.waiting.delete(call);
    if ('error' in outcome) waiting?.reject(fromSentError(outcome.error));
    else waiting?.resolve(outcome.value);
  }

  private post(message: Message): void {
    this.socket.send(encodeMessage(message));
  }

  private end(): void {
    this.isClosed = true;
    for (const { reject } of this.waiting.values()) reject(new DisconnectedError());
    this.waiting.clear();
  }
}

/** An object with the methods of `Calls`, each of which goes through `call`. */
export function callsThrough<Calls extends object>(
  call: (method: string, values: readonly unknown[]) => Promise<unknown>,
): Calls {
  return new Proxy({} as Calls, {
    get:
      (_, method) =>
      (...values: unknown[]) =>
        call(String(method), values),
  });
}
