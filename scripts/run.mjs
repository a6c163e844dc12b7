// node scripts/run.mjs NAME ...: runs scripts/NAME.ts, which Node.js 20 cannot do by itself.
import { fileURLToPath } from 'node:url';
import { prepare } from './prepare.mjs';

prepare();
const [name] = process.argv.splice(2, 1);
const { runnerImport } = await import('vite');
await runnerImport(fileURLToPath(new URL(`./${name}.ts`, import.meta.url)), {
  configFile: false,
  logLevel: 'error',
  oxc: { target: 'node20' },
});
