import { expect, test } from 'vitest';
import { TestHttp } from '../../../host/testing/test_http.ts';
import { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { addressKey } from './addresses.ts';
import { CalDavHttp } from './caldav_http.ts';
import { listCalDavCalendars, parseCalendarColor } from './calendar_list.ts';
import { requestEventData } from './event_requests.ts';
import { findCalendarHome } from './sign_in.ts';

const account = new CalendarAccount({
  type: 'caldav',
  displayName: '',
  url: 'me:pw@dav.example.com/dav/?a',
  username: 'an na',
  password: 'pw',
});
const home = 'https://dav.example.com/home/';

function listing(answer: string, status = 207) {
  const http = new TestHttp();
  http.on(`PROPFIND ${home}`, () => ({ status, body: `<?xml version="1.0"?>${answer}` }));
  return listCalDavCalendars(new CalDavHttp(http), home, account);
}

const calendar = { href: `${home}work/`, displayName: '工作', ctag: '7', writable: true, color: 0xffff2968 };

test.each([
  [
    'without prefixes, and with the colour of another namespace',
    `<multistatus xmlns="DAV:"><response><href>/home/work/</href><propstat><prop><displayname>工作</displayname>
       <resourcetype><collection/><calendar xmlns="urn:ietf:params:xml:ns:caldav"/></resourcetype>
       <getctag xmlns="http://calendarserver.org/ns/">7</getctag>
       <calendar-color xmlns="http://apple.com/ns/ical/" symbolic-color="custom">#FF2968FF</calendar-color>
       <current-user-privilege-set><privilege><all/></privilege></current-user-privilege-set></prop>
       <status>HTTP/1.1 200 OK</status></propstat></response></multistatus>`,
    calendar,
  ],
  [
    'as its proxy knows it, with what it does not have',
    `<D:multistatus xmlns:D="DAV:" xmlns:C="urn:ietf:params:xml:ns:caldav" xmlns:S="http://calendarserver.org/ns/">
       <D:response><D:href>http://10.0.0.7:8008/home/work/</D:href>
       <D:propstat><D:prop><C:calendar-color/><S:getctag/></D:prop><D:status>HTTP/1.1 404 Not Found</D:status></D:propstat>
       <D:propstat><D:prop><D:displayname><![CDATA[工作]]></D:displayname>
       <D:resourcetype><D:collection/><C:calendar/></D:resourcetype>
       <D:current-user-privilege-set><D:privilege><D:read/></D:privilege></D:current-user-privilege-set>
       <C:supported-calendar-component-set><C:comp name="vevent"/></C:supported-calendar-component-set></D:prop>
       <D:status>HTTP/1.1 200</D:status></D:propstat></D:response></D:multistatus>`,
    { ...calendar, ctag: '', writable: false, color: null },
  ],
  [
    'without a name, in a colour that is none',
    `<a:multistatus xmlns:a="DAV:" xmlns:b="urn:ietf:params:xml:ns:caldav"><a:response><a:href>%E5%B7%A5%E4%BD%9C/</a:href>
       <a:propstat><a:prop><a:displayname/><a:resourcetype><b:calendar/></a:resourcetype><b:calendar-color>red</b:calendar-color>
       </a:prop><a:status>HTTP/1.1 200 OK</a:status></a:propstat></a:response></a:multistatus>`,
    { ...calendar, href: `${home}%E5%B7%A5%E4%BD%9C/`, ctag: '', color: null },
  ],
])('a calendar is told %s', async (_, answer, expected) => {
  expect((await listing(answer)).calendars).toEqual([expected]);
});

const typed = (type: string, components = '') =>
  `<d:response><d:href>/home/x/</d:href><d:propstat><d:prop><d:resourcetype>${type}</d:resourcetype>${components}</d:prop>
     <d:status>HTTP/1.1 200 OK</d:status></d:propstat></d:response>`;

test('todo lists, inboxes and address books are no calendars; a list that was cut short says so', async () => {
  const todos =
    '<c:supported-calendar-component-set><c:comp name="VTODO"/></c:supported-calendar-component-set>';
  const others = [typed('<c:calendar/>', todos), typed('<c:schedule-inbox/>'), typed('<d:collection/>')];
  others.push(typed('<d:collection/>').replace('/home/x/', 'http://['));
  const root = '<d:multistatus xmlns:d="DAV:" xmlns:c="urn:ietf:params:xml:ns:caldav">';
  const cut =
    '<d:response><d:href>/home/</d:href><d:status>HTTP/1.1 507 Insufficient Storage</d:status></d:response>';
  expect(await listing(`${root}${others.join('')}</d:multistatus>`)).toMatchObject({
    calendars: [],
    addresses: [{}, {}, {}, home],
  });
  expect(await listing(`${root}${cut}</d:multistatus>`)).toEqual({ calendars: [], addresses: null });
});

test.each([
  ['<html><body>登录</body></html>', 200],
  ['<multistatus><response>', 207],
  ['', 207],
  ['<multistatus/>', 403],
])('the answer "%s" with %i is no list', async (answer, status) => {
  await expect(listing(answer, status)).rejects.toMatchObject({ status });
});

test.each([
  ['#1BA', 0xff11bbaa],
  ['1badf8', 0xff1badf8],
  ['#1badf880', 0x801badf8],
  ['#12345', null],
  ['teal', null],
])('the colour %s', (text, color) => {
  expect(parseCalendarColor(text)).toBe(color);
});

const found = (name: string, value: string) =>
  `<d:multistatus xmlns:d="DAV:"><d:response><d:href>/x</d:href><d:propstat><d:prop><${name}>${value}</${name}></d:prop>
     <d:status>HTTP/1.1 200 OK</d:status></d:propstat></d:response></d:multistatus>`;

test('events are found with and without the ".ics" that their server leaves out, or by their uid', async () => {
  const http = new TestHttp();
  const address = 'https://calendar.dingtalk.com/cal/';
  const eventOf = (uid: string) =>
    `<r:multistatus xmlns:r="DAV:"><r:response><r:href>/cal/${uid}.ics</r:href><r:propstat><r:prop><r:getetag>1</r:getetag>
       <r:calendar-data>UID:${uid}</r:calendar-data></r:prop><r:status>HTTP/1.1 200 OK</r:status></r:propstat></r:response>
     </r:multistatus>`;
  http.on(`REPORT ${address}`, request => {
    const body = String(request.body);
    const isSearch = body.includes('text-match');
    return { status: 207, body: eventOf(isSearch ? '会议' : body.includes('/cal/a.ics') ? 'a' : 'none') };
  });
  const asked = { http: new CalDavHttp(http), account, address };
  const found = await requestEventData(asked, ['/cal/a', '/cal/%E4%BC%9A%E8%AE%AE'], { withText: true });
  expect(found.map(resource => resource.text('calendar-data'))).toEqual(['UID:a', 'UID:会议']);
  expect(found.map(({ url }) => addressKey(url, address))).toEqual([`${address}a`, `${address}会议`]);
});

test.each([
  ['where the user has typed', 'https://dav.example.com/dav'],
  ['where servers tell it', 'https://dav.example.com/.well-known/caldav'],
  ['under the name of the user', 'https://dav.example.com/principals/users/an%20na/'],
])('the calendars are found %s, on another host of the same owner', async (_, place) => {
  const http = new TestHttp();
  http.on('PROPFIND *', () => ({ status: 404 }));
  const tell = (url: string, name: string, href: string) =>
    http.on(`PROPFIND ${url}`, () => ({ status: 207, body: found(name, `<d:href>${href}</d:href>`) }));
  tell(place, 'd:current-user-principal', '/me/');
  tell('https://dav.example.com/me/', 'calendar-home-set', 'https://p42-dav.example.com:443/me/calendars/');
  expect(await findCalendarHome(new CalDavHttp(http), account)).toEqual({
    url: 'https://dav.example.com/dav',
    principal: 'https://dav.example.com/me/',
    homeSet: 'https://p42-dav.example.com/me/calendars/',
  });
  expect(http.requests.every(({ url }) => !url.includes('pw@'))).toBe(true);
});

test.each([
  [401, 2, { code: 'principalNotFound' }],
  [404, 8, { code: 'principalNotFound' }],
  [503, 8, { status: 503 }],
])('a server that answers %i everywhere is asked %i times', async (status, count, failure) => {
  const http = new TestHttp();
  http.on('PROPFIND *', () => ({ status }));
  // Many servers lock out whoever comes with a wrong password again and again.
  await expect(findCalendarHome(new CalDavHttp(http), account)).rejects.toMatchObject(failure);
  expect(http.requests).toHaveLength(count);
});
