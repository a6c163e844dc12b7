import { withTimeLimit } from '../../base/async/time_limit.ts';
import { ChangeNotifier, ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import { DisconnectedError } from './disconnected_error.ts';
import type { HostCalls, WindowCalls } from './host_calls.ts';
import { callsThrough, Peer, type Socket } from './peer.ts';

export interface HostAddress {
  createSocket(): Socket;
  /** What the host has to say first. Whoever answers without it has taken the port of an app that has ended. */
  readonly countersign: string;
}

/** How long the host may take for its countersign. It sends it at once; a stranger may wait for the window to speak. */
const answerLimit = 10_000;

/** The connection from a window to the host, which is made anew after a break. */
export class HostConnection {
  /** Notifies of each break. All that the host held for this window is gone then. */
  readonly breaks = new ChangeNotifier();
  /** False when a broken connection could not be made anew. */
  readonly isConnected = new ValueNotifier(true);
  private opening: Promise<Peer<HostCalls>> | null = null;
  private peer: Peer<HostCalls> | null = null;

  constructor(
    private readonly address: HostAddress,
    private readonly clock: Clock,
    private readonly window: WindowCalls,
    /** Introduces the window to the host. Other calls wait for it. */
    private readonly greet: (host: HostCalls) => Promise<void>,
  ) {}

  open(): Promise<Peer<HostCalls>> {
    this.opening ??= this.connect();
    return this.opening;
  }

  /**
   * The calls to the host. When the connection breaks they fail with the error of `brokenOff`, which the port promises
   * to its callers.
   */
  calls(brokenOff: () => Error = () => new DisconnectedError()): HostCalls {
    return callsThrough<HostCalls>(async (method, values) => {
      try {
        const peer = this.peer ?? (await this.open());
        return await peer.call(method, values);
      } catch (error) {
        throw error instanceof DisconnectedError ? brokenOff() : error;
      }
    });
  }

  private async connect(): Promise<Peer<HostCalls>> {
    const socket = this.address.createSocket();
    // Registered before the peer: that fails the calls which wait for an answer, and their callers may call again at
    // once.
    socket.addEventListener('close', () => this.breakOff());
    try {
      await withTimeLimit(this.clock, answerLimit, this.hearCountersign(socket));
    } catch {
      socket.close();
      throw new DisconnectedError();
    }
    const peer = new Peer<HostCalls>(socket, this.window);
    await this.greet(peer.there);
    this.peer = peer;
    this.isConnected.value = true;
    return peer;
  }

  private hearCountersign(socket: Socket): Promise<void> {
    return new Promise((resolve, reject) => {
      socket.addEventListener('close', () => reject(new DisconnectedError()));
      socket.addEventListener(
        'message',
        ({ data }) => {
          if (data === this.address.countersign) resolve();
          else reject(new DisconnectedError());
        },
        { once: true },
      );
    });
  }

  private breakOff(): void {
    const wasOpen = this.peer !== null;
    this.peer = null;
    this.opening = null;
    this.breaks.notify();
    // Connects again at once, since the host may have something to tell. If it is gone, the next call tries again.
    if (wasOpen) {
      this.open().catch(() => {
        this.isConnected.value = false;
      });
    }
  }
}
