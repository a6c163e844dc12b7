import { useContext, useEffect } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { SmallCalendarWindow } from './small_calendar_window.ts';

/** Opens the small calendar when the icon in the tray is pressed. Drawn once, beside the home page. */
export function TrayHost() {
  const services = useContext(ServicesContext);
  useEffect(() => {
    const { tray } = services.get(deviceKey);
    let created: Promise<SmallCalendarWindow> | null = null;
    const calendar = () => {
      created ??= createCalendar(services);
      return created;
    };
    const log = (error: unknown) => console.error('[TrayHost]', error);
    // Prepared where there is an icon, so that the first press waits for nothing.
    tray
      .abilities()
      .then(async ({ icon }) => {
        if (icon) await calendar();
      })
      .catch(log);
    return tray.listen(icon => void calendar().then(opened => opened.iconPressed(icon), log));
  }, [services]);
  return null;
}

async function createCalendar(services: Services): Promise<SmallCalendarWindow> {
  return (await import('./open_small_calendar.tsx')).createSmallCalendar(services);
}
