import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { existsSync } from 'node:fs';
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';

/** The calendars of a Linux desktop, without a screen and in a home of their own. `await using` ends it. */
export class CalendarDesktop implements AsyncDisposable {
  /** Whether this machine has the service, a package of Debian's (evolution-data-server). */
  static readonly isInstalled = existsSync(
    '/usr/share/dbus-1/services/org.gnome.evolution.dataserver.Calendar8.service',
  );

  private constructor(
    private readonly home: string,
    private readonly bus: ChildProcess,
    /** The address by which programs find it: DBUS_SESSION_BUS_ADDRESS. */
    readonly address: string,
  ) {}

  /**
   * Starts a desktop with these calendars beside those that each desktop has: by their ids, the lines that describe
   * them.
   */
  static async start(calendars: Readonly<Record<string, readonly string[]>> = {}): Promise<CalendarDesktop> {
    const home = await mkdtemp(join(tmpdir(), 'desktop-'));
    const sources = join(home, '.config/evolution/sources');
    await mkdir(sources, { recursive: true });
    for (const [id, lines] of Object.entries(calendars)) {
      await writeFile(join(sources, `${id}.source`), ['[Data Source]', ...lines, ''].join('\n'));
    }
    const bus = spawn('dbus-daemon', ['--session', '--nofork', '--print-address=1'], {
      stdio: ['ignore', 'pipe', 'ignore'],
      env: { PATH: process.env.PATH, HOME: home, XDG_RUNTIME_DIR: home },
    });
    const [address] = await once(createInterface(bus.stdout), 'line');
    return new CalendarDesktop(home, bus, String(address));
  }

  /** Ends the bus, and all programs on it with that. */
  async [Symbol.asyncDispose](): Promise<void> {
    this.bus.kill();
    await once(this.bus, 'exit');
    await rm(this.home, { recursive: true, force: true, maxRetries: 5 });
  }
}
