import { fileURLToPath } from 'node:url';
import { StartError, startApp } from './start_app.ts';
import { readStartOptions, type StartOptions, usage } from './start_options.ts';

await main();

async function main(): Promise<void> {
  let options: StartOptions;
  try {
    options = readStartOptions(process.argv.slice(2));
  } catch {
    console.error(usage);
    process.exitCode = 2;
    return;
  }
  try {
    const frontFolder = fileURLToPath(new URL('../front/', import.meta.url));
    const app = await startApp(options, frontFolder, console.log, end);
    if (!app) return;
    // Asked a second time, the process ends at once.
    for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) process.once(signal, end);
    async function end() {
      await app?.stop();
      process.exit();
    }
  } catch (error) {
    if (!(error instanceof StartError)) throw error;
    console.error(error.message);
    process.exitCode = 1;
  }
}
