// The service alone, as `npm run service` starts it together with the app for phones.
import { readSettings } from '../../service/settings.ts';
import { startService } from '../../service/start_service.ts';

const { options } = await readSettings(process.env);
const { address } = await startService(options);
console.log(address);
