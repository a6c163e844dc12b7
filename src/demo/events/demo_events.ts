/*
 * Collects the examples of all kinds, gives them numbered ids and writes them in one change of the
 * event manager. Seeding again replaces an example only while its two timestamps are equal, which
 * is how an edit by the user is recognised.
 */
import type { Services } from '../../app_state/services.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import type { DemoSeedClock } from '../demo_seed_clock.ts';
import { demoBusyDays } from './busy_days.ts';
import { demoCalmDays } from './calm_days.ts';
import { demoLongRunningEvents } from './long_running_events.ts';
import { demoAnniversaries, demoBirthdays, demoCountdowns } from './special_days.ts';

const idPrefix = 'demo_event_';

/** Stores the events. Those that the user has changed since the last time stay as they are. */
export async function seedDemoEvents(services: Services, clock: DemoSeedClock): Promise<void> {
  // The order here decides the ids. An example put in the middle shifts the numbers of those after
  // it, which then meet other stored events.
  const examples = [
    ...demoLongRunningEvents(clock),
    ...demoBusyDays(clock),
    ...demoCalmDays(clock),
    ...demoBirthdays(clock),
    ...demoAnniversaries(clock),
    ...demoCountdowns(clock),
  ];
  const { now } = clock;
  await services.get(eventManagerKey).change(edit => {
    for (const [index, example] of examples.entries()) {
      // Both times are the same on purpose: isUnchanged compares them at the next seeding.
      const event = example.copyWith({ id: `${idPrefix}${index + 1}`, createdAt: now, updatedAt: now });
      const stored = edit.getEvent(event.id);
      if (!stored || isUnchanged(stored)) edit.addEvent(event, { sync: false, touch: false });
    }
  });
}

export function isDemoEvent({ id }: CalendarEvent): boolean {
  return id.startsWith(idPrefix);
}

function isUnchanged({ createdAt, updatedAt }: CalendarEvent): boolean {
  // An event without a creation time counts as changed and is not overwritten.
  return createdAt?.equals(updatedAt) ?? false;
}
