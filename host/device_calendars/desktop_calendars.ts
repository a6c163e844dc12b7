import { SerialQueue } from '../../src/base/async/serial_queue.ts';
import { SystemClock } from '../../src/base/time/clock.ts';
import type { DeviceCalendars } from '../../src/platform/device_calendars.ts';
import { HttpError } from '../../src/platform/http.ts';
import { openSessionBus } from '../device/session_bus.ts';

/**
 * Milliseconds for a question, with the wait for its turn. To write an event takes some four of them, and the window
 * tries again after three minutes: an old version that arrived later would take the place of a newer one.
 */
const answerLimit = 40_000;

/** The calendars of a Linux desktop. Its server may end at any time, so each question begins anew. */
export class DesktopCalendars implements DeviceCalendars {
  /** Questions take turns: a calendar that two open at the same time may say that it is read-only. */
  private readonly turns = new SerialQueue();

  async areThere(): Promise<boolean> {
    return this.ask(calendars => calendars.areThere()).catch(() => false);
  }

  readonly list: DeviceCalendars['list'] = () => this.ask(calendars => calendars.list());
  readonly readEvents: DeviceCalendars['readEvents'] = (...asked) =>
    this.ask(calendars => calendars.readEvents(...asked));
  readonly readTimeZone: DeviceCalendars['readTimeZone'] = (...asked) =>
    this.ask(calendars => calendars.readTimeZone(...asked));
  readonly write: DeviceCalendars['write'] = (...asked) => this.ask(calendars => calendars.write(...asked));

  private ask<T>(question: (calendars: DeviceCalendars) => Promise<T>): Promise<T> {
    const clock = new SystemClock();
    const end = clock.instant + answerLimit;
    return this.turns.run(async () => {
      const session = await openSessionBus();
      if (!session) throw new HttpError('unreachable', 'There is no session bus');
      // The library of the bus is for desktops alone.
      const { CalendarBus, describeDeviceCalendarError } = await import('./calendar_bus.ts');
      const { LC_ALL, LC_MESSAGES, LANG } = process.env;
      const [language = ''] = (LC_ALL || LC_MESSAGES || LANG || '').split(/[.@]/);
      const calendars = new CalendarBus(session, { clock, end, language });
      try {
        return await question(calendars);
      } catch (error) {
        const text = describeDeviceCalendarError(error);
        // A server that does not answer has refused nothing, and the user need not hear of it.
        throw text.startsWith('[') ? new Error(text) : new HttpError('closed', text);
      } finally {
        // The calendars of the whole desktop may hang for good once somebody has left without an answer.
        void calendars.whenAnswered().then(() => session.disconnect());
      }
    });
  }
}
