/*
 * Changes a season of weekly trainings on two devices at once and checks that both end up with the
 * same days. While it works it keeps its own record of what was done to single days, keyed by
 * training and week, and afterwards holds the agenda of the devices against it. Only the phone's
 * requests are disturbed, and only between the first and the last settling, so the trainings exist
 * on both sides before the trouble starts and the end result is read with a working network.
 */
import { setTimeout as wait } from 'node:timers/promises';
import { DateTime } from '../../src/base/time/date_time.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { deleteEventDay } from '../../src/events/operations/delete_event.ts';
import { changeEventDay } from '../../src/events/operations/save_event.ts';
import { agendaItemsKey } from '../../src/events/range/agenda_items.ts';
import { eventManagerKey } from '../../src/events/store/event_manager.ts';
import { type Http, HttpError, type HttpRequest } from '../../src/platform/http.ts';
import { TestService } from '../servers/test_service.ts';
import { CloudDevice } from './cloud_device.ts';
import { randomFrom } from './random.ts';

const anna = ['anna@example.com', 'secret'] as const;
const monday = DateTime.wall(2025, 6, 23, 10);
const weeks = 26;
const trainings = Array.from({ length: 15 }, (_, number) => `training${number}`);

/** What was done to one day alone. */
interface OwnChanges {
  isCancelled: boolean;
  readonly titles: string[];
  readonly hours: number[];
}

/**
 * Somebody changes weekly trainings on two devices within seconds: single days, later days and all. One of the devices is in
 * a place with a poor network. In the end both must have each day once, as it was left. Gives what is wrong.
 */
export async function changeSeasonAtRandom(seed: number, steps = 60): Promise<readonly string[]> {
  const random = randomFrom(seed);
  const pick = <T>(choices: readonly T[]) => choices[Math.floor(random() * choices.length)] as T;
  await using service = await TestService.start();
  await service.signUp(...anna);
  await using desktop = await CloudDevice.start(service);
  await using phone = await CloudDevice.start(service, { isPhone: true });
  const devices = [desktop, phone];
  for (const device of devices) await device.signIn(...anna);
  // Several rounds in turn, so that what one device sends late still reaches the other, and its
  // response comes back.
  const settle = async () => {
    for (let round = 0; round < 4; round++) for (const device of devices) await device.settle();
  };
  const recurrence = new RecurrenceRule({ frequency: 'weekly' });
  // The description repeats the id and is never changed afterwards. It tells which training a day
  // belongs to, even when the day has been renamed.
  await desktop.services
    .get(eventManagerKey)
    .addEventList(
      trainings.map(id => new CalendarEvent({ id, title: id, description: id, start: monday, recurrence })),
    );
  await settle();
  const endTrouble = spoil(phone.device.http, random);
  const log: string[] = [];
  const own = new Map<string, OwnChanges>();
  let training = '';
  for (let step = 0; step < steps; step++) {
    // Most often the same training is changed again.
    if (random() < 0.3) training = pick(trainings);
    const device = pick(devices);
    const entry = pick(shownOn(device).filter(({ description }) => description === training));
    // A device may show no day of this training. The step is then skipped and leaves no line in
    // the log.
    if (!entry) continue;
    const { services } = device;
    const { id, start, name } = entry;
    const known = own.get(name) ?? { isCancelled: false, titles: [], hours: [] };
    const scope = pick(['single', 'single', 'future', 'future', 'all'] as const);
    const text = `${device === phone ? 'phone' : 'desktop'}${step}`;
    const events = services.get(eventManagerKey);
    const seriesId = events.seriesIdOf(id);
    // A day that no longer belongs to a repeating event is alone whatever the scope says, so its
    // change is recorded as one of a single day.
    const isAlone = scope === 'single' || !events.findStored(seriesId)?.recurrence;
    // Whole trainings are never renamed. A title that was given to a day can therefore be replaced
    // only by another title given to that same day.
    const work = isAlone ? pick(['cancels', 'renames', 'moves']) : pick(['places', 'moves']);
    // The hours of single days differ from those of a whole training.
    const hour = isAlone ? 20 + (step % 4) : pick([8, 18]);
    log.push(`${text} ${work} ${isAlone ? 'only' : scope} ${name} ${work === 'moves' ? hour : ''}`);
    if (isAlone) own.set(name, known);
    if (work === 'cancels') {
      known.isCancelled = true;
      await deleteEventDay(services, { id, date: start }, 'single');
    } else {
      if (isAlone && work === 'renames') known.titles.push(text);
      if (isAlone && work === 'moves') known.hours.push(hour);
      await changeEventDay(services, { seriesId, date: start, scope }, event => {
        if (work === 'renames') return event.copyWith({ title: text });
        if (work === 'places') return event.copyWith({ location: text });
        return event.copyWith({ start: event.start?.with({ hour }), end: event.end?.with({ hour }) });
      });
    }
    // Only the clock of the device that was used moves, so the two clocks drift apart.
    device.device.clock.advance(pick([20, 1_000, 10_000]));
    // Nobody waits for this pull, so it may overlap with the next change.
    if (random() < 0.3) void device.engine.pullAll();
    await wait(pick([0, 5, 40]));
  }
  endTrouble();
  await settle();
  // Compares by what a user sees and leaves out the ids. A day doubled on both devices would not
  // be noticed here; the count per name below finds it.
  const [here = [], there = []] = devices.map(device =>
    shownOn(device).map(({ name, title, start, location }) => `${name} ${start.hour} ${title} ${location}`),
  );
  const faults = [
    ...here.filter(day => !there.includes(day)).map(day => `only on the desktop: ${day}`),
    ...there.filter(day => !here.includes(day)).map(day => `only on the phone: ${day}`),
  ];
  const shown = shownOn(desktop);
  // Goes through all 15 × 26 = 390 days, not just the shown ones, so that a missing day is found
  // too.
  for (const name of trainings.flatMap(id => Array.from({ length: weeks }, (_, week) => `${id} ${week}`))) {
    const { isCancelled, titles, hours } = own.get(name) ?? { isCancelled: false, titles: [], hours: [] };
    const days = shown.filter(entry => entry.name === name);
    const [day] = days;
    // Whoever has worked on a day that others cancel may keep it.
    const mayStay = !isCancelled || titles.length + hours.length > 0;
    // A day that is there must be there once. A day that is not there must have been cancelled.
    const isRight = day ? days.length === 1 && mayStay : isCancelled;
    if (!isRight) faults.push(`${name} is there ${days.length} times: ${days.map(({ id }) => id)}`);
    if (!day || isCancelled) continue;
    if (titles.length > 0 && !titles.includes(day.title)) faults.push(`${name} is called ${day.title}`);
    if (hours.length > 0 && !hours.includes(day.start.hour)) faults.push(`${name} is at ${day.start.hour}`);
  }
  if (faults.length === 0) return [];
  // The fourth word of a log line is the training, so every change of a faulty training is
  // returned, also those of its other weeks. The blank behind it keeps training1 from matching
  // training12.
  const wrong = log.filter(line => faults.some(fault => fault.includes(`${line.split(' ')[3]} `)));
  return [`seed ${seed}`, ...faults, ...wrong];
}

function shownOn({ services }: CloudDevice) {
  return services
    .get(agendaItemsKey)
    .viewEntriesOfRange(monday, monday.addDays(7 * weeks - 1))
    .filter(({ description }) => trainings.includes(description ?? ''))
    .map(({ id, start, storedTitle: title, description, location }) => {
      // A day 14 days after the first Monday is in week 2, as in `training3 2`. Changes touch the
      // hour but not the date, so a moved day is still found under its name.
      const name = `${description} ${Math.floor(start.daysSince(monday) / 7)}`;
      return { id, start, title, location, name, description };
    });
}

/** Lets requests fail, lose their answers or linger. */
function spoil(http: Http, random: () => number): () => void {
  // One number decides the fate of a request: below 0.4 it is never sent, from 0.4 to 0.5 it is
  // handled but its answer is lost after 50 ms, from 0.5 to 0.7 the answer is just late. A lost
  // answer is the harder case, as the service has already done what the device will ask for again.
  const send = http.send.bind(http);
  http.send = async (request: HttpRequest) => {
    const fate = random();
    if (fate < 0.4) throw new HttpError('unreachable', 'There is no network');
    const answer = await send(request);
    if (fate < 0.7) await wait(50);
    if (fate < 0.5) throw new HttpError('closed', 'The answer got lost');
    return answer;
  };
  return () => {
    http.send = send;
  };
}
