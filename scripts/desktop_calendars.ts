// node scripts/run.mjs desktop_calendars: the calendars of a Linux desktop, for trying out by hand where there is none. It
// prints how the app is started with them, and needs Debian's evolution-data-server. Other programs change what is there
// when they are started the same way.
import { DesktopCalendars } from '../host/device_calendars/desktop_calendars.ts';
import { CalendarDesktop } from '../tests/servers/calendar_desktop.ts';

const desktop = await CalendarDesktop.start({
  work: ['DisplayName=工作', 'Parent=local-stub', '[Calendar]', 'BackendName=local', 'Color=rgb(53,132,228)'],
});
process.env.DBUS_SESSION_BUS_ADDRESS = desktop.address;
const calendars = new DesktopCalendars();
const work = (await calendars.list()).find(({ name }) => name === '工作')?.id ?? '';
const today = new Date().toISOString().slice(0, 10).replaceAll('-', '');
const events = [
  ['SUMMARY:看牙', `DTSTART;TZID=America/New_York:${today}T090000`, 'DURATION:PT1H'],
  ['SUMMARY:晨会', `DTSTART;TZID=Asia/Shanghai:${today}T093000`, 'DURATION:PT30M', 'RRULE:FREQ=WEEKLY'],
];
await calendars.write(
  work,
  events.map((lines, at) => ({
    kind: 'create',
    text: ['BEGIN:VEVENT', `UID:event${at}`, ...lines, 'END:VEVENT', ''].join('\r\n'),
  })),
);
console.log(`DBUS_SESSION_BUS_ADDRESS='${desktop.address}' npm start`);
process.on('SIGTERM', () => void desktop[Symbol.asyncDispose]().then(() => process.exit()));
