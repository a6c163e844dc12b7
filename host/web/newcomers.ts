import type { Socket } from 'node:net';

const mostWaiting = 50;

/**
 * Connections that have not shown yet that they belong to the app. The oldest goes when there are too many: each takes
 * one of the places that the system gives a process for its files, too.
 */
export class Newcomers {
  private readonly waiting = new Set<Socket>();

  add(connection: Socket): void {
    this.waiting.add(connection);
    connection.once('close', () => this.waiting.delete(connection));
    const [oldest] = this.waiting;
    if (this.waiting.size > mostWaiting) oldest?.destroy();
  }

  letIn(connection: Socket): void {
    this.waiting.delete(connection);
  }
}
