/*
 * Two small texts that follow the clock: the time and the double hour. Each listens to a ticker
 * and reads the clock anew when it fires, so no time is stored here.
 */
import { deviceKey, tickerKey } from '../../../../app_state/device_services.ts';
import { appSettingsKey } from '../../../../app_state/settings/app_settings.ts';
import { clockText } from '../../../../calendar_core/days/date_texts.ts';
import { Ganzhi } from '../../../../calendar_core/lunar/ganzhi.ts';
import { currentDoubleHour } from '../../../../tools/almanac/double_hours.ts';
import { useService } from '../../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../../ui_common/state/use_notifier.tsx';

/** The time. It is drawn by itself, so that nothing around it is drawn again each second. */
export function ClockText() {
  const { clock } = useService(deviceKey);
  const { seconds, minutes } = useService(tickerKey);
  const settings = useService(appSettingsKey);
  const showsSeconds = useNotifier(settings.settingsChanges, () => settings.widgetShowSeconds);
  // With seconds hidden it listens to the minutes, which saves 59 of 60 updates. Seconds are
  // padded, so 7 becomes `07`.
  return useNotifier(showsSeconds ? seconds : minutes, () => {
    const { now } = clock;
    return showsSeconds ? `${clockText(now)}:${String(now.second).padStart(2, '0')}` : clockText(now);
  });
}

/** The double hour: 午时. */
export function DoubleHourText() {
  const { clock } = useService(deviceKey);
  return useNotifier(useService(tickerKey).minutes, () => {
    const { now } = clock;
    // A ganzhi has two characters, and the second names the double hour: 甲子 gives 子时. A missing
    // double hour counts as 0.
    return `${new Ganzhi(currentDoubleHour(now, now) ?? 0).toString().charAt(1)}时`;
  });
}
