// node scripts/run.mjs graph_server [PORT]: Outlook's calendars, made up, for trying out by hand. It prints how the app is
// started with them. `curl 'ADDRESS?as=503&for=PATCH'` refuses what is written, `?as=pass` ends it
// (tests/servers/stand_in.ts has more), and `curl ADDRESS/list` shows what is there.
import { GraphServer } from '../tests/servers/graph_server.ts';

const server = await GraphServer.start({ port: Number(process.argv[2] ?? 0) });
const day = (later: number) => new Date(Date.now() + later * 86_400_000).toISOString().slice(0, 10);
const at = (dateTime: string) => ({ dateTime, timeZone: 'Asia/Shanghai' });
server.put({
  subject: '晨会',
  start: at(`${day(0)}T09:30:00`),
  end: at(`${day(0)}T10:00:00`),
  recurrence: { pattern: { type: 'daily', interval: 1 }, range: { type: 'noEnd', startDate: day(0) } },
});
server.put({
  subject: '出差',
  isAllDay: true,
  start: at(`${day(2)}T00:00:00`),
  end: at(`${day(5)}T00:00:00`),
});
const { url, addresses } = server;
console.log(
  `OUTLOOK_CLIENT_ID=${addresses.outlookClientId} OUTLOOK_SIGN_IN_URL=${url} OUTLOOK_API_URL=${url} npm start`,
);
process.on('SIGTERM', () => void server[Symbol.asyncDispose]().then(() => process.exit()));
