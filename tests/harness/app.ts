import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { buildApp } from '../../scripts/build.mjs';

export interface AppOptions {
  /** Fills the data folder with examples. */
  demo?: boolean;
  /** An existing data folder; it stays when the app stops. */
  data?: string;
}

export interface RunningApp {
  /** Opens the app; it holds the key of this start. */
  readonly url: string;
  readonly dataDir: string;
  stop(): Promise<void>;
  /** Ends the app and starts it again with the same data. */
  restart(): Promise<void>;
  /** As when the power fails. */
  kill(): Promise<void>;
}

/** Starts the built app without a window, on a free port, with a new data folder that goes when the app stops. */
export async function startApp(options: AppOptions = {}): Promise<RunningApp> {
  const dataDir = options.data ?? (await mkdtemp(join(tmpdir(), 'corvel-')));
  const args = ['--no-window', '--port', '0', '--data', dataDir, ...(options.demo ? ['--demo'] : [])];
  let host = await startHost(args);
  return {
    get url() {
      return host.url;
    },
    dataDir,
    async stop() {
      await host.stop();
      if (options.data === undefined) await rm(dataDir, { recursive: true });
    },
    async restart() {
      await host.stop();
      host = await startHost(args);
    },
    kill: () => host.kill(),
  };
}

async function startHost(args: string[]): Promise<Pick<RunningApp, 'url' | 'stop' | 'kill'>> {
  process.env.APP_BUILD ??= await buildApp();
  const child = spawn(process.execPath, [join(process.env.APP_BUILD, 'host', 'main.js'), ...args], {
    stdio: ['ignore', 'pipe', 'pipe'],
  });
  const ended = once(child, 'exit');
  let output = '';
  const address = new Promise<string>(resolve => {
    const read = (text: string) => {
      output += text;
      const found = /http:\/\/\S+(?=\s)/.exec(output);
      if (found) resolve(found[0]);
    };
    child.stdout.setEncoding('utf8').on('data', read);
    child.stderr.setEncoding('utf8').on('data', read);
  });
  const stop = async () => {
    child.kill();
    const late = await Promise.race([ended, wait(10_000, 'late', { ref: false })]);
    if (late !== 'late') return;
    child.kill('SIGKILL');
    throw new Error(`The app did not end within 10 seconds:\n${output}`);
  };

  const kill = async () => {
    child.kill('SIGKILL');
    await ended;
  };

  const url = await Promise.race([address, ended, wait(20_000, undefined, { ref: false })]);
  if (typeof url === 'string') return { url, stop, kill };
  child.kill('SIGKILL');
  throw new Error(`The app did not start:\n${output}`);
}
