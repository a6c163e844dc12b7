/*
 * Starts the app's services on a test device and looks at what reaches the service that takes
 * usage reports. The first test makes and deletes entries against a TestService, moves the device
 * clock until the batches have gone out, then reads the stored reports. The second goes through
 * the cases in which nothing may be gathered. Both write the accepted policies before
 * startServices runs, so that the consent is there when the app starts.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { acceptedPolicies } from '../../app_state/usage_reports.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { Note } from '../../notes/store/note.ts';
import { noteManagerKey } from '../../notes/store/note_manager.ts';
import { privacyText } from '../../settings/frame/about/privacy_text.ts';
import { todoManagerKey } from '../../todos/changes/todo_manager.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { startServices } from '../start/fixtures/start_services.ts';

const reportToken = 'c0ffee'.repeat(8);
/**
 * Latin and Chinese letters together, so that the search at the end finds either half if a title,
 * note or tag slips into a report.
 */
const word = 'Geheim秘密';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

/**
 * The copy shares clock, files and preferences with the test device and differs in its servers.
 * What is written through one copy is thus read through another.
 */
const withServers = (device: TestDevice, service?: string, token?: string) => ({
  ...device,
  servers: { daysOff: '', service, reportToken: token },
});

test('the service counts what is used, once, and hears no word of the user', async () => {
  await using service = await TestService.start({ reportToken });
  await using testDevice = await createTestDevice();
  const device = withServers(testDevice, service.address, reportToken);
  expect(privacyText(device)).not.toContain('不上传使用统计');
  await device.preferences.write(acceptedPolicies(device));
  // One request for events meets this fault, and the counts of exactly 1 further down must hold in
  // spite of it.
  service.fault('lost', { path: '/report/event', times: 1 });
  device.tray.startsAtLogIn = true;
  const services = await startServices(device);
  const texts = { title: word, description: word, location: word };
  const event = new CalendarEvent({
    ...texts,
    id: 'e',
    start: DateTime.wall(2025, 6, 18, 9),
    end: DateTime.wall(2025, 6, 18, 10),
  });
  const events = services.get(eventManagerKey);
  await events.addEvent(event);
  await events.saveEvent('e', event => event.copyWith({ title: `${word}!` }));
  await events.deleteEvent('e');
  const todos = services.get(todoManagerKey);
  await todos.addTodo(new TodoItem({ ...texts, id: 't' }));
  await todos.updateTodo('t', todo => todo.copyWith({ isCompleted: true }));
  await todos.deleteTodo('t');
  const notes = services.get(noteManagerKey);
  const note = await notes.createNote(new Note({ title: word, content: `<p>${word}</p>`, tag: word }));
  await notes.deleteNote(note.id);
  const records = services.get(recordManagerKey);
  const day = { year: 2025, month: 6, day: 18 };
  const record = await records.createRecord(
    new TrackerRecord({ ...day, name: word, desc: word, unit: word, value: '5' }),
  );
  await records.updateRecord(record.id, record => record.copyWith({ desc: `${word}!` }));
  await records.deleteRecord(record.id);

  // Advances by the 30 seconds of StatManager's flush interval, so that its timer falls due, and
  // lists the event names of all batches. Action reports hold no list of events and are left out.
  const counted = async () => {
    device.clock.advance(30_000);
    const batches = [...(await service.reports())].filter(([id]) => !id.startsWith('action'));
    return batches.flatMap(([, body]) =>
      JSON.parse(body).events.map(({ event }: { event: string }) => event),
    );
  };
  // The answer of the service has to come first: once the clock moves on, it would be too late.
  await vi.waitUntil(() => device.preferences.getBool('cvdata_install_reported_v1'), 30_000);
  // A new try calls counted again and moves the clock by another 30 seconds, which also brings the
  // queue past its first pause after a failure.
  await vi.waitFor(async () => expect(await counted()).toContain('app_install'), 30_000);
  const names = await counted();
  for (const name of [
    'app_startup',
    'app_install',
    'settings_snapshot',
    'create_event',
    'create_todo',
    'delete_record',
  ]) {
    expect(names.filter(counted => counted === name)).toHaveLength(1);
  }
  expect(names.filter(name => name === 'client_action')).toHaveLength(5);
  const reports = await service.reports();
  const today = new Date().toISOString().slice(0, 10);
  expect([1, 3].map(action => reports.get(`action ${action} ${today}`))).toEqual(['1', '1']);
  // The value is sent as text. The character class also lets backslashes through, so the match
  // holds when the parameters are JSON within JSON.
  expect([...reports.values()].join()).toMatch(/launch_at_startup[\\":]+true/);
  expect([...reports.values()].join()).not.toMatch(/Geheim|秘密/);
  await services.get(appSettingsKey).saveAllSettings();
});

// atFirst is the token when the policies were accepted, now the one when the app starts. In the
// second row the service would take reports, but the user agreed to a text without them.
test.each<[string, atFirst: string | undefined, now: string | undefined]>([
  ['nobody asks for it', undefined, undefined],
  ['the text that was accepted did not tell of it', undefined, reportToken],
  ['nobody asks for it any more', reportToken, undefined],
])('nothing is kept or sent, and the privacy text says so, when %s', async (_, atFirst, now) => {
  await using testDevice = await createTestDevice();
  const address = 'https://service.example';
  await testDevice.preferences.write(acceptedPolicies(withServers(testDevice, address, atFirst)));
  const device = withServers(testDevice, address, now);
  const services = await startServices(device);
  services.get(usageEventsKey).record('create_event');
  // As long as one flush interval, so a timer that was running would have sent something by now.
  device.clock.advance(30_000);
  await services.get(appSettingsKey).saveAllSettings();
  expect(device.http.requests.filter(({ url }) => url.includes('/report/'))).toEqual([]);
  // TelemetryStorage writes to this folder, so its absence shows that no event was stored either.
  expect(await device.files.list('support')).not.toContain('telemetry_v1');
  expect(privacyText(device)).toContain('不上传使用统计');
});
