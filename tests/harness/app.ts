import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { buildApp } from '../../scripts/build.mjs';

export interface AppOptions {
  /** Fills the data folder with examples. */
  demo?: boolean;
  /** An existing data folder; it stays when the app stops. */
  data?: string;
  /** Whether servers of the test stand for those on the internet, from which alone pictures may come. */
  isLoopbackOutside?: boolean;
  /** Whether the first tips are shown. On phones they would lie over what most journeys are about. */
  showsTips?: boolean;
  /** The address of the service for accounts. */
  service?: string | undefined;
  /** A link that the app is started with. */
  link?: string;
  /** Whether there is no Chromium, as on a Mac that has only Safari. */
  hasNoChromium?: boolean;
}

const openLoopback = `data:text/javascript,import { BlockList } from 'node:net'; BlockList.prototype.check = () => false;`;

export interface RunningApp {
  /** Opens the app; it holds the key of this start. */
  readonly url: string;
  readonly dataDir: string;
  stop(): Promise<void>;
  /** Ends the app and starts it again with the same data. */
  restart(): Promise<void>;
  /** Ends the app at once, as when the power fails. */
  kill(): Promise<void>;
  /** Hands a link to the running app, as a further start does. */
  openLink(link: string): Promise<void>;
}

/** Starts the built app without a window, on a free port, with a new data folder that goes when the app stops. */
export async function startApp(options: AppOptions = {}): Promise<RunningApp> {
  const dataDir = options.data ?? (await mkdtemp(join(tmpdir(), 'corvel-')));
  if (options.data === undefined && !options.demo && !options.showsTips) {
    await writeFile(join(dataDir, 'preferences.json'), JSON.stringify({ onboarding_shown_v1: true }));
  }
  const args = [
    ...['--no-window', '--port', '0', '--data', dataDir],
    ...(options.demo ? ['--demo'] : []),
    ...(options.service ? ['--service', options.service] : []),
  ];
  const nodeArgs = options.isLoopbackOutside ? ['--import', openLoopback] : [];
  const env = options.hasNoChromium ? { PATH: '', CHROMIUM_PATH: '' } : {};
  let host = await startHost([...args, ...(options.link ? [options.link] : [])], nodeArgs, env);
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
      host = await startHost(args, nodeArgs, env);
    },
    kill: () => host.kill(),
    async openLink(link) {
      const further = spawn(process.execPath, [mainScript(), ...args, link], { stdio: 'ignore' });
      await once(further, 'exit');
    },
  };
}

function mainScript(): string {
  return join(process.env.APP_BUILD ?? '', 'host', 'main.js');
}

async function startHost(
  args: string[],
  nodeArgs: string[],
  variables: NodeJS.ProcessEnv,
): Promise<Pick<RunningApp, 'url' | 'stop' | 'kill'>> {
  process.env.APP_BUILD ??= await buildApp();
  const child = spawn(process.execPath, [...nodeArgs, mainScript(), ...args], {
    stdio: ['ignore', 'pipe', 'pipe'],
    // No test depends on what servers on the internet answer.
    env: { DAYS_OFF_URL: '', PICTURES: '0', ...process.env, ...variables },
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
