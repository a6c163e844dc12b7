/*
 * Wraps its children in services with a fixed clock and with events, settings and marks taken from
 * the props. The device, ticker and text measure come from the services around it; of the device,
 * the clock alone is replaced.
 */
import { type ReactNode, useContext, useState } from 'react';
import { deviceKey, tickerKey } from '../../../app_state/device_services.ts';
import { BaseClock, type Cancel, SystemClock } from '../../../base/time/clock.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { textMeasureKey } from '../../../ui_common/text_measure/text_measure.ts';
import { type Sample, sampleServices } from './sample_services.ts';

interface SampleCalendarProps extends Sample {
  readonly today: DateTime;
  readonly children: ReactNode;
}

/** A calendar that always looks the same, for the gallery. */
export function SampleCalendar({ today, children, ...sample }: SampleCalendarProps) {
  const services = useContext(ServicesContext);
  // Built once, in the state initialiser, so a later change of the props has no effect until the
  // component is mounted anew.
  const [ownServices] = useState(() => {
    const device = { ...services.get(deviceKey), clock: new MorningClock(today) };
    return sampleServices(device, services.get(tickerKey), services.get(textMeasureKey), sample, services);
  });
  return <ServicesContext value={ownServices}>{children}</ServicesContext>;
}

/** A clock that always shows the same morning. */
export class MorningClock extends BaseClock {
  private readonly timers = new SystemClock();

  constructor(private readonly day: DateTime) {
    super();
  }

  override get instant(): number {
    return this.day.with({ hour: 10 }).instant;
  }

  /**
   * Delays run in real time although the shown time stands still, so delayed calls still arrive.
   */
  override after(milliseconds: number, call: () => void): Cancel {
    return this.timers.after(milliseconds, call);
  }
}
