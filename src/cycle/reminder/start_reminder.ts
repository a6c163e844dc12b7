import { appMomentsKey } from '../../app_state/app_moments.ts';
import type { Services } from '../../app_state/services.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { notificationManagerKey } from '../../reminders/plan/notification_manager.ts';
import { backgroundRingingKey } from '../../reminders/settings/background_ringing.ts';
import { dayChangesKey } from '../../storage/day_changes.ts';
import { openCycleTrackingPage } from '../page/cycle_pages.ts';
import { cycleManagerKey } from '../store/cycle_manager.ts';
import { CycleItemSource } from './cycle_item_source.ts';
import { PrivateReminders } from './private_reminders.ts';

/**
 * Gives the rest of the app what it may have of the records: a reminder that names nothing and, if wanted, days in the
 * calendar.
 */
export function startCycleReminder(services: Services): void {
  const cycles = services.get(cycleManagerKey);
  const notifications = services.get(notificationManagerKey);
  const items = new CycleItemSource(cycles, day => openCycleTrackingPage(services, day));
  services.get(agendaItemsKey).addSource(items);
  cycles.revision.listen(() => {
    const days = items.takeChangedDays();
    if (days.length > 0) services.get(dayChangesKey).report(days);
  });
  notifications.addSource(new PrivateReminders(cycles));
  services.get(appMomentsKey).join('PersonalReminder', {
    started() {
      // Until now the records were only read, which the first plan takes in as a whole. From now on they change.
      cycles.revision.listen(() => {
        notifications.planSoon();
        if (cycles.privateReminder) services.get(backgroundRingingKey).reminderSaved();
      });
    },
  });
}
