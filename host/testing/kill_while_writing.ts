import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { createInterface } from 'node:readline';

/**
 * The `write` that such a module exports: it writes into the folder until it is killed, and confirms what was stored.
 */
export type Writer = (folder: string, confirm: (text: string) => void) => Promise<void>;

const runWriter = `
  import { writeSync } from 'node:fs';
  import { runnerImport } from 'vite';
  const [path, folder] = process.argv.slice(1);
  const { module } = await runnerImport(path);
  await module.write(folder, text => writeSync(1, text + '\\n'));
`;

/**
 * Runs the `write` of a module in a process of its own and kills that so many milliseconds after the first
 * confirmed write. Gives all that was confirmed.
 */
export async function killWhileWriting(
  path: string,
  folder: string,
  milliseconds = Math.floor(Math.random() * 200),
): Promise<readonly string[]> {
  console.log(`[killWhileWriting] ${milliseconds} ms`);
  const child = spawn(process.execPath, ['--input-type=module', '--eval', runWriter, path, folder], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  const ended = once(child, 'close');
  const confirmed: string[] = [];
  for await (const line of createInterface(child.stdout)) {
    if (confirmed.length === 0) setTimeout(() => child.kill('SIGKILL'), milliseconds);
    confirmed.push(line);
  }
  const [code] = await ended;
  if (code) throw new Error(`The writing process failed with code ${code}`);
  return confirmed;
}
