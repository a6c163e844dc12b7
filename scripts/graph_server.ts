// node scripts/run.mjs graph_server [PORT]: Outlook's calendars, made up, for trying out by hand. It prints how the app is
// started with them. `curl 'ADDRESS?as=503&for=PATCH'` refuses what is written, `?as=pass` ends it
// (tests/servers/stand_in.ts has more), and `curl ADDRESS/list` shows what is there.
import { GraphServer } from '../tests/servers/graph_server.ts';

const server = await GraphServer.start({ port: Number(process.argv[2] ?? 0) });
const { url, addresses } = server;
console.log(
  `OUTLOOK_CLIENT_ID=${addresses.outlookClientId} OUTLOOK_SIGN_IN_URL=${url} OUTLOOK_API_URL=${url} npm start`,
);
process.on('SIGTERM', () => void server[Symbol.asyncDispose]().then(() => process.exit()));
