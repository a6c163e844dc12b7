// This runs the service alone, as `npm run service` starts it together with the app for phones.
import { readSettings } from '../../service/settings.ts';
import { startService } from '../../service/start_service.ts';

const { DATABASE_URL: database = '', ...env } = process.env;
const { options } = await readSettings(env);
const { address } = await startService({ ...options, database: database || options.database });
console.log(address);
