// node scripts/run.mjs google_server [PORT]: Google's calendars, made up, for trying out by hand. It prints how the app is
// started with them. `curl 'ADDRESS?as=503&for=PUT'` refuses what is written, `?as=pass` ends it
// (tests/servers/stand_in.ts has more), and `curl ADDRESS/list` shows what is there.
import { GoogleServer } from '../tests/servers/google_server.ts';

const server = await GoogleServer.start({ port: Number(process.argv[2] ?? 0) });
const timeZone = 'Asia/Shanghai';
const today = new Date();
const at = (hour: string, days = 0) => {
  const day = new Date(Date.UTC(today.getFullYear(), today.getMonth(), today.getDate() + days));
  return { dateTime: `${day.toISOString().slice(0, 10)}T${hour}:00:00`, timeZone };
};
const extraDay = at('18', 3).dateTime.replace(/[-:]/g, '');
server.put({
  summary: '例会',
  start: at('09'),
  end: at('10'),
  attendees: [{ email: 'li@example.com' }],
  recurrence: ['RRULE:FREQ=WEEKLY', `RDATE;TZID=${timeZone}:${extraDay}`],
});
server.put({ summary: '晨读', start: at('07'), end: at('08'), recurrence: ['RRULE:FREQ=DAILY'] });
server.makeCalendar('family', { summary: '家' });
const { googleClientId, googleSignIn, googleToken, googleApi } = server.addresses;
console.log(
  `GOOGLE_CLIENT_ID=${googleClientId} GOOGLE_SIGN_IN_URL=${googleSignIn} GOOGLE_TOKEN_URL=${googleToken} GOOGLE_API_URL=${googleApi} npm start`,
);
process.on('SIGTERM', () => void server[Symbol.asyncDispose]().then(() => process.exit()));
