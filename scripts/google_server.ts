// node scripts/run.mjs google_server [PORT]: Google's calendars, made up, for trying out by hand. It prints how the app is
// started with them. `curl 'ADDRESS?as=503&for=PUT'` refuses what is written, `?as=pass` ends it (tests/servers/stand_in.ts
// has more), and `curl ADDRESS/events` shows what is there.
import { GoogleServer } from '../tests/servers/google_server.ts';

const server = await GoogleServer.start({ port: Number(process.argv[2] ?? 0) });
