// npm start: opens the calendar. What is missing or older than the sources is installed and built first.
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { buildApp } from './build.mjs';
import { prepare } from './prepare.mjs';

prepare();
const folder = await buildApp();
await import(pathToFileURL(join(folder, 'host', 'main.js')).href);
