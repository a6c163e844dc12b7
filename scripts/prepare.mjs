import { spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));
const packages = `${root}node_modules`;
/**
 * The list of what npm has installed. npm writes it last: without it, the packages are of an install that was cut off.
 */
const note = `${packages}/.package-lock.json`;
const formerNote = `${packages}/.former-package-lock.json`;
/** Exit codes of a command that was interrupted, killed or left alone. */
const endedBySignal = [null, 129, 130, 137, 143];

/** Makes sure that Node.js is new enough and the packages are there; else ends with a word why. */
export function prepare() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    stop(
      `Corvel日历需要 Node.js 20.19 或更新的版本，现在是 ${process.versions.node}。 (It needs Node.js 20.19 or newer.)`,
    );
  }
  if (!arePackagesInstalled() && !(existsSync(note) && isOfSomebodyElse())) installPackages();
  if (doesSqliteLoad()) return;
  console.log('正在为这个 Node.js 重新安装数据库组件…… (SQLite is installed again for this Node.js.)');
  if (runNpm('rebuild better-sqlite3') !== 0 || !doesSqliteLoad())
    stop('数据库组件不能用于这个 Node.js。 (SQLite does not run in this Node.js.)');
}

/** Installs new packages. Those that are there stay until then, and longer without a network. */
function installPackages() {
  console.log('正在安装组件，可能需要几分钟…… (Installing packages, which may take some minutes.)');
  const areWhole = existsSync(note);
  // npm would take half an install for a whole one. Without the note, one that is cut off begins anew.
  if (areWhole) renameSync(note, formerNote);
  else rmSync(packages, { recursive: true, force: true });
  const status = runNpm('install');
  if (status === 0) return rmSync(formerNote, { force: true });
  // When it fails, npm puts all back, unless it was ended.
  if (!areWhole || endedBySignal.includes(status)) {
    stop('组件没有装好，原因见上。 (The packages could not be installed; npm says why above.)');
  }
  renameSync(formerNote, note);
  console.error('新组件没有装好，继续使用原有的。 (No new packages: it goes on with those that are there.)');
}

function isOfSomebodyElse() {
  try {
    accessSync(packages, constants.W_OK);
    return false;
  } catch {
    return true;
  }
}

/** @param {string} command */
function runNpm(command) {
  return spawnSync(`npm ${command}`, { cwd: root, shell: true, stdio: 'inherit' }).status;
}

/**
 * Whether SQLite runs in this Node.js. It is built for one version, and npm takes it for installed all the same when
 * that is replaced.
 */
function doesSqliteLoad() {
  const { platform, arch, versions } = process;
  const runtime = `${platform} ${arch} ${versions.modules}`;
  // A new build of SQLite removes this file beside it.
  const proof = `${packages}/better-sqlite3/build/runs_on`;
  if (existsSync(proof) && readFileSync(proof, 'utf8') === runtime) return true;
  // Tried in a process of its own: this one could not load SQLite any more once it has failed.
  const trial = "new (require('better-sqlite3'))(':memory:')";
  if (spawnSync(process.execPath, ['--eval', trial], { cwd: root, windowsHide: true }).status !== 0)
    return false;
  try {
    writeFileSync(proof, runtime);
  } catch {
    // In a folder of somebody else, each start tries it out.
  }
  return true;
}

/** Compares the note with the lock file; packages for other systems are missing there. */
export function arePackagesInstalled() {
  if (!existsSync(note)) return false;
  const installed = readPackages(note);
  return Object.entries(readPackages(`${root}package-lock.json`)).every(
    ([path, { version, optional }]) =>
      path === '' || installed[path]?.version === version || (optional && installed[path] === undefined),
  );
}

/**
 * @param {string} file
 * @returns {Record<string, { version: string, optional?: boolean }>}
 */
function readPackages(file) {
  return JSON.parse(readFileSync(file, 'utf8')).packages;
}

/** @param {string} message */
function stop(message) {
  console.error(message);
  process.exit(1);
}
