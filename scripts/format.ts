// npm run format -- FOLDER ...: formats these folders; without one, everything.
import { format } from './steps/lint.ts';

const { ok, output } = await format(process.argv.slice(2));
console.log(output.trim());
process.exit(ok ? 0 : 1);
