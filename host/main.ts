import { fileURLToPath } from 'node:url';
import { type RunningApp, startApp } from './start_app.ts';
import { StartError } from './start_error.ts';
import { readStartOptions } from './start_options.ts';

const frontFolder = fileURLToPath(new URL('../front/', import.meta.url));
let app: RunningApp | null = null;
try {
  app = await startApp(readStartOptions(process.argv.slice(2)), frontFolder, console.log, end);
} catch (error) {
  if (!(error instanceof StartError)) throw error;
  console.error(error.message);
  process.exitCode = 1;
}
if (app) {
  // Asked a second time, the process ends at once.
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, end);
}

async function end(): Promise<void> {
  await app?.stop();
  process.exit();
}
