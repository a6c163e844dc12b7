import { execFile } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readdirSync, renameSync, rmSync, statSync } from 'node:fs';
import { join, relative } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';

const root = fileURLToPath(new URL('..', import.meta.url));
const sources = ['src', 'device', 'host', 'phone', 'service', 'assets'];
const settings = [
  'index.html',
  'vite.config.ts',
  'vite.host.config.ts',
  'vite.phone.config.ts',
  // The packages that are there, which are older ones where no new ones could be had.
  'node_modules/.package-lock.json',
  'scripts/build.mjs',
];
/** Vite's options for the scripts that run in a process of their own. */
const assistant = ['--ssr', 'service/assistant/main.ts'];
const pictures = ['--ssr', 'service/pictures/reader/main.ts'];
const day = 24 * 60 * 60 * 1000;

/**
 * Builds the window's side, the host and what has its place on a phone, and gives the folder that holds them all. Each
 * state of the sources has a folder of its own, so that a new build takes nothing away from an app that is running.
 *
 * @param {NodeJS.ProcessEnv} environment
 * @param {(line: string) => void} say tells whoever waits for it, if there is anything to build
 */
export function buildApp(environment = process.env, say = () => {}) {
  const folder = join(root, 'dist', fingerprint(environment));
  const build =
    builds.get(folder) ??
    (existsSync(folder) ? Promise.resolve(folder) : buildInto(folder, environment, say));
  builds.set(folder, build);
  return build;
}

/**
 * Builds by their folder: several may ask for the same one at a time.
 *
 * @type {Map<string, Promise<string>>}
 */
const builds = new Map();

/**
 * @param {string} folder
 * @param {NodeJS.ProcessEnv} environment
 * @param {(line: string) => void} say
 */
async function buildInto(folder, environment, say) {
  say('正在准备Corvel日历，可能需要一分钟…… (Building it, which may take a minute.)');
  const unfinished = `${folder}.${process.pid}`;
  try {
    await Promise.all([
      runVite('vite.config.ts', join(unfinished, 'front'), environment),
      runVite('vite.phone.config.ts', join(unfinished, 'phone'), environment),
      runVite('vite.phone.config.ts', join(unfinished, 'phone'), environment, ['--mode', 'service_worker']),
      runVite('vite.host.config.ts', join(unfinished, 'host'), environment),
      runVite('vite.host.config.ts', join(unfinished, 'service'), environment, assistant),
      runVite('vite.host.config.ts', join(unfinished, 'pictures'), environment, pictures),
    ]);
    await renamePatiently(unfinished, folder);
  } finally {
    rmSync(unfinished, { recursive: true, force: true });
  }
  removeOldBuilds(join(root, 'dist'));
  say('准备好了。 (It is built.)');
  return folder;
}

/**
 * Renames a folder, if need be with several tries: on Windows a virus scanner may hold what was just written. Nothing
 * is left to do where somebody else has built the same meanwhile.
 *
 * @param {string} from
 * @param {string} to
 */
async function renamePatiently(from, to) {
  for (let wait = 100; !existsSync(to); wait *= 2) {
    try {
      renameSync(from, to);
    } catch (error) {
      if (process.platform !== 'win32' || wait > 10_000) throw error;
      await pause(wait);
    }
  }
}

/**
 * Runs Vite in a process of its own: a test or a script has another NODE_ENV, which would build React's slow form.
 *
 * @param {string} config
 * @param {string} outDir
 * @param {NodeJS.ProcessEnv} environment
 * @param {string[]} more
 */
async function runVite(config, outDir, environment, more = []) {
  // Several builds may run at a time: each has a folder of its own.
  const vite = join(root, 'node_modules/vite/bin/vite.js');
  const args = [vite, 'build', '--bypass-lock', '--config', config, '--outDir', outDir, ...more];
  const env = { ...environment, NODE_ENV: 'production' };
  await promisify(execFile)(process.execPath, args, { cwd: root, env });
}

/**
 * Stands for all that goes into a build, by names, sizes and times. To read it all would take each start a good while.
 *
 * @param {NodeJS.ProcessEnv} environment
 */
function fingerprint(environment) {
  const buildSettings = Object.entries(environment).filter(([name]) => name.startsWith('VITE_'));
  const hash = createHash('sha256').update(JSON.stringify(buildSettings.sort()));
  for (const file of [...settings, ...sources.flatMap(filesBelow)]) {
    const { size, mtimeMs } = statSync(join(root, file));
    hash.update(`${file} ${size} ${mtimeMs}\n`);
  }
  return hash.digest('hex').slice(0, 12);
}

/** @param {string} folder */
function filesBelow(folder) {
  return readdirSync(join(root, folder), { recursive: true, withFileTypes: true })
    .filter(entry => entry.isFile() && !/\.test\.tsx?$/.test(entry.name))
    .map(entry => relative(root, join(entry.parentPath, entry.name)))
    .sort();
}

/**
 * Removes builds that nobody has started for a day, and that nobody runs.
 *
 * @param {string} folder
 */
export function removeOldBuilds(folder) {
  for (const name of readdirSync(folder)) {
    const build = join(folder, name);
    const isOld = Date.now() - statSync(build).mtimeMs > day;
    if (isOld && !readdirSync(build).some(isOfRunning)) rmSync(build, { recursive: true, force: true });
  }
}

/**
 * Whether a process has left this mark that still runs.
 *
 * @param {string} name
 */
function isOfRunning(name) {
  const [, id] = /^used_by\.(\d+)$/.exec(name) ?? [];
  if (!id) return false;
  try {
    return process.kill(Number(id), 0);
  } catch (error) {
    // The process runs, and belongs to somebody else.
    return error instanceof Error && 'code' in error && error.code === 'EPERM';
  }
}
