import { SystemClock } from '../../src/base/time/clock.ts';
import type { DeviceCalendars } from '../../src/platform/device_calendars.ts';
import { HttpError } from '../../src/platform/http.ts';
import { openSessionBus } from '../device/session_bus.ts';

/** The calendars of a Linux desktop. Its server may end at any time, so each question begins anew. */
export class DesktopCalendars implements DeviceCalendars {
  async areThere(): Promise<boolean> {
    return this.ask(calendars => calendars.areThere()).catch(() => false);
  }

  readonly list: DeviceCalendars['list'] = () => this.ask(calendars => calendars.list());
  readonly readEvents: DeviceCalendars['readEvents'] = (...asked) =>
    this.ask(calendars => calendars.readEvents(...asked));
  readonly readTimeZone: DeviceCalendars['readTimeZone'] = (...asked) =>
    this.ask(calendars => calendars.readTimeZone(...asked));
  readonly write: DeviceCalendars['write'] = (...asked) => this.ask(calendars => calendars.write(...asked));

  private async ask<T>(question: (calendars: DeviceCalendars) => Promise<T>): Promise<T> {
    const session = await openSessionBus();
    if (!session) throw new HttpError('unreachable', 'There is no session bus');
    // Its library is for desktops alone.
    const { CalendarBus, describeDeviceCalendarError } = await import('./calendar_bus.ts');
    const { LC_ALL, LC_MESSAGES, LANG } = process.env;
    const [language = ''] = (LC_ALL || LC_MESSAGES || LANG || '').split(/[.@]/);
    const calendars = new CalendarBus(session, new SystemClock(), language);
    try {
      return await question(calendars);
    } catch (error) {
      const text = describeDeviceCalendarError(error);
      // Who does not answer has refused nothing, and the user need not hear of it.
      throw text.startsWith('[') ? new Error(text) : new HttpError('closed', text);
    } finally {
      // The calendars of the whole desktop may hang for good once somebody has left without an answer.
      void calendars.whenAnswered().then(() => session.disconnect());
    }
  }
}
