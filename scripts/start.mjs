// npm start: opens the calendar. What is missing or older than the sources is installed and built first.
import { accessSync, constants } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { buildApp } from './build.mjs';
import { prepare } from './prepare.mjs';

const folder = await makeReady();
await import(pathToFileURL(join(folder, 'host', 'main.js')).href);

async function makeReady() {
  try {
    prepare();
    return await buildApp(process.env, console.log);
  } catch (error) {
    const root = fileURLToPath(new URL('..', import.meta.url));
    try {
      accessSync(root, constants.W_OK);
    } catch {
      console.error(
        `${root} 属于别人，不能写入。请把它复制到你自己的文件夹，从那里启动。 (This folder cannot be written. Copy it to one of your own, and start there.)`,
      );
      process.exit(1);
    }
    throw error;
  }
}
