import Modal from '@mui/material/Modal';
import { deviceKey } from '../../app_state/device_services.ts';
import { useUncovered } from '../../ui_common/dialogs/use_uncovered.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { notificationManagerKey } from '../plan/notification_manager.ts';
import { ReminderAlertCard } from './reminder_alert_card.tsx';
import styles from './reminder_overlay.module.css';
import { type ReminderOverlayProps, ReminderOverlayState } from './reminder_overlay.ts';
import { ringingRemindersKey } from './ringing_reminders.ts';

/** Covers the whole app while something rings on, also its pages, dialogs and menus. */
export function ReminderOverlay() {
  const props: ReminderOverlayProps = {
    ringing: useService(ringingRemindersKey),
    notifications: useService(notificationManagerKey),
    device: useService(deviceKey),
  };
  const overlay = useViewState(ReminderOverlayState, props);
  const [session] = overlay.sessions;
  useUncovered(session !== undefined);
  if (!session) return null;
  return (
    <Modal
      open
      slotProps={{ backdrop: { className: styles.barrier } }}
      // The keys of the pages below do not mean anything now either.
      onKeyDown={event => event.stopPropagation()}
    >
      {/* The card takes the focus itself: whoever is typing must not press a button. */}
      <div role="alertdialog" aria-modal aria-label={session.title} tabIndex={-1} className={styles.card}>
        <ReminderAlertCard
          session={session}
          remainingCount={overlay.sessions.length - 1}
          busy={overlay.busy}
          errorText={overlay.errorText}
          onStop={() => overlay.actOnSession(session, false)}
          onSnooze={() => overlay.actOnSession(session, true)}
        />
      </div>
    </Modal>
  );
}
