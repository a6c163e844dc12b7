import type { StartTask } from '../../app_state/folder_start.ts';
import type { Clock } from '../../base/time/clock.ts';
import { SqlError } from '../../platform/sqlite.ts';

/** Runs the steps of the start so that one that fails costs only itself. */
export class GuardedStart {
  /** Labels of the steps that failed. */
  readonly failed: string[] = [];
  /** Whether a later version of the app has written some of the data. */
  hasNewerData = false;

  constructor(private readonly clock: Clock) {}

  /** Runs steps that build on each other: the next begins when the one before has ended. */
  async inTurn(tasks: readonly StartTask[]): Promise<void> {
    for (const task of tasks) await this._safeInit(task.label, task.run);
  }

  /** Runs steps at the same time. The result says of each whether it succeeded. */
  sideBySide(tasks: readonly StartTask[]): Promise<boolean[]> {
    return Promise.all(tasks.map(task => this._safeInit(task.label, task.run)));
  }

  async _safeInit(name: string, action: () => unknown): Promise<boolean> {
    const begun = this.clock.instant;
    try {
      await action();
      console.info(`[_safeInit] ${name} 初始化成功，耗时: ${Math.trunc(this.clock.instant - begun)}ms`);
      return true;
    } catch (error) {
      console.error(`[_safeInit] ${name} 初始化失败: ${error}`);
      console.error(error instanceof Error ? error.stack : error);
      this.failed.push(name);
      this.hasNewerData ||= error instanceof SqlError && error.kind === 'newer';
      return false;
    }
  }
}
