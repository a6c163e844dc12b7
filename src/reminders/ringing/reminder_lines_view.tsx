import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { reminderLines } from '../../calendar_core/time/reminder_lines.ts';
import type { PlannedReminder } from '../../platform/reminders.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';

interface ReminderLinesProps {
  readonly reminder: PlannedReminder;
  readonly className: string | undefined;
}

/** The lines below the title of a reminder, as they are at this minute. A long place leaves the other line in sight. */
export function ReminderLines({ reminder, className }: ReminderLinesProps) {
  const { clock } = useService(deviceKey);
  const { minutes } = useService(tickerKey);
  const text = useNotifier(minutes, () =>
    reminderLines(reminder, clock.instant, deviceTimeZone()).join('\n'),
  );
  return text
    .split('\n')
    .filter(Boolean)
    .map(line => (
      <div key={line} className={className}>
        {line}
      </div>
    ));
}
