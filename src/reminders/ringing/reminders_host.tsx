/*
 * Chooses which reminder view is drawn and fetches its code when it is wanted. Alarms come first:
 * while one rings, notices and questions are held back, and they appear once the last alarm is
 * answered.
 */
import { useService } from '../../ui_common/state/services_context.tsx';
import { useFetched } from '../../ui_common/state/use_fetched.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { backgroundRingingKey } from '../settings/background_ringing.ts';
import { ringingRemindersKey } from './ringing_reminders.ts';

/**
 * The dynamic imports keep both views out of the code that is loaded at the start.
 */
const fetchOverlay = async () => (await import('./reminder_overlay.tsx')).ReminderOverlay;
const fetchNotices = async () => (await import('./reminder_notices.tsx')).ReminderNotices;

/** Draws what rings. Stands once, beside the home page. */
export function RemindersHost() {
  const { alarms, notices } = useService(ringingRemindersKey);
  const { isAsking, waitsFor } = useService(backgroundRingingKey);
  const isRinging = useNotifier(alarms, () => alarms.value.length > 0);
  const hasNotices = useNotifier(notices, () => notices.value.length > 0);
  const hasQuestion = useNotifier(isAsking);
  const isWaiting = useNotifier(waitsFor, () => waitsFor.value !== null);
  // One alarm and two notices give false here, so the corner cards never lie under the overlay.
  const isToldMore = !isRinging && (hasNotices || hasQuestion || isWaiting);
  const Overlay = useFetched(fetchOverlay, isRinging);
  const Notices = useFetched(fetchNotices, isToldMore);
  return (
    <>
      {isRinging && Overlay && <Overlay />}
      {isToldMore && Notices && <Notices />}
    </>
  );
}
