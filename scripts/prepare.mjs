import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { fileURLToPath } from 'node:url';

const root = fileURLToPath(new URL('..', import.meta.url));

/** Makes sure that Node.js is new enough and the packages are there; else ends with a word why. */
export function prepare() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
  if (major < 20 || (major === 20 && minor < 19)) {
    stop(`Corvel日历 needs Node.js 20.19 or newer; this is ${process.versions.node}.`);
  }
  if (arePackagesInstalled()) return;
  console.log('Installing packages ...');
  const { status } = spawnSync('npm install', { cwd: root, shell: true, stdio: 'inherit' });
  if (status !== 0) stop('The packages could not be installed; npm says why above.');
}

/** Compares what npm noted when it installed with the lock file; packages for other systems are missing there. */
function arePackagesInstalled() {
  const note = `${root}node_modules/.package-lock.json`;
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
