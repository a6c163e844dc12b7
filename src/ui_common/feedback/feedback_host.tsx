import CancelRounded from '@mui/icons-material/CancelRounded';
import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded';
import ErrorRounded from '@mui/icons-material/ErrorRounded';
import { type RefObject, useEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import texts from '../cards/spoken.module.css';
import { presenterKey } from '../dialogs/presenter.ts';
import { usePageWindow } from '../look/use_screen.tsx';
import { useService } from '../state/services_context.tsx';
import { useNotifier } from '../state/use_notifier.tsx';
import styles from './feedback_host.module.css';
import type { MessageSlot } from './message_slot.ts';
import { StrayPresses } from './stray_presses.tsx';
import { tapFeedbackKey } from './tap_feedback.ts';
import { tappable } from './tappable.ts';
import { type Toast, toastCenterKey } from './toast_center.ts';
import { useHeardOverDialogs } from './use_heard_over_dialogs.tsx';

const icons = { success: CheckCircleRounded, warning: ErrorRounded, error: CancelRounded };

/** Draws the short messages, gives taps their vibration and holds off stray ones. Stands once in each window. */
export function FeedbackHost() {
  const { document } = usePageWindow();
  const center = useService(toastCenterKey);
  const tapFeedback = useService(tapFeedbackKey);
  const toast = useNotifier(center.toast);
  const overlayToast = useNotifier(center.overlayToast);
  const spoken = useNotifier(center.spoken);
  const region = useRef<HTMLDivElement>(null);
  useHeardOverDialogs(region);
  useRoomForDialogs();

  useEffect(() => {
    const listening = new AbortController();
    // First of all, since some handlers stop the event.
    const options = { capture: true, signal: listening.signal };
    const click = (event: MouseEvent) => {
      if (event.target instanceof Element && event.target.closest(tappable)) tapFeedback.hapticTap();
    };
    const keydown = (event: KeyboardEvent) => {
      if (event.key === 'Tab') center.isKeyboardUsed = true;
    };
    const pointerdown = () => {
      center.isKeyboardUsed = false;
    };
    document.addEventListener('click', click, options);
    document.addEventListener('keydown', keydown, options);
    document.addEventListener('pointerdown', pointerdown, options);
    return () => listening.abort();
  }, [document, center, tapFeedback]);

  const message = toast && (
    <div className={`${styles.toasts} ${toast.isLow ? styles.low : ''}`}>
      <ToastView key={toast.isQuiet ? 'quiet' : center.toast.count} toast={toast} slot={center.toast} />
    </div>
  );
  return createPortal(
    <div ref={region}>
      <StrayPresses />
      {toast?.isQuiet && message}
      <div role="status">
        {!toast?.isQuiet && message}
        {overlayToast && (
          <div className={`${styles.overlay} ${styles[overlayToast.position]}`}>
            <div key={center.overlayToast.count} className={styles.toast}>
              {overlayToast.text}
            </div>
          </div>
        )}
      </div>
      <div role="status" className={`${texts.heard} ${styles.spoken}`}>
        {spoken && <p key={center.spoken.count}>{spoken.text}</p>}
      </div>
    </div>,
    document.body,
  );
}

/**
 * Removes a message with a button when a dialog opens. The message would lie over that, and beside the answer to a
 * question it would seem to take the answer back.
 */
function useRoomForDialogs(): void {
  const { toast } = useService(toastCenterKey);
  const presenter = useService(presenterKey);
  useEffect(() => {
    const newestDialog = () => presenter.layers.findLast(({ content }) => content.kind !== 'menu')?.id ?? 0;
    let newest = newestDialog();
    return presenter.listen(() => {
      if (newestDialog() <= newest) return;
      newest = newestDialog();
      if (toast.value?.action) toast.clear();
    });
  }, [toast, presenter]);
}

function ToastView({ toast, slot }: { readonly toast: Toast; readonly slot: MessageSlot<Toast> }) {
  const focusedBefore = useRef<EventTarget>(null);
  const message = useRef<HTMLDivElement>(null);
  useHoldUnderPointer(message, slot);
  const Icon = toast.type === 'info' ? null : icons[toast.type];

  // The button goes with the message; the focus must not.
  function press(): void {
    if (focusedBefore.current instanceof HTMLElement) focusedBefore.current.focus();
    toast.action?.run();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only stays while someone reads it.
    <div
      ref={message}
      className={styles.toast}
      role={toast.type === 'error' ? 'alert' : undefined}
      onFocus={event => {
        focusedBefore.current = event.relatedTarget;
        slot.hold();
      }}
      onBlur={() => slot.release()}
    >
      {Icon && <Icon className={`${styles.icon} ${styles[toast.type]}`} />}
      {toast.text}
      {toast.action && (
        <button type="button" className={styles.action} onClick={press}>
          {toast.action.label}
        </button>
      )}
    </div>
  );
}

/** Keeps a message while somebody reads it with the mouse. It takes no presses: they are meant for what lies under it. */
function useHoldUnderPointer(message: RefObject<Element | null>, slot: MessageSlot<Toast>): void {
  const { document } = usePageWindow();
  useEffect(() => {
    let isHeld = false;
    const follow = ({ clientX, clientY, pointerType }: PointerEvent) => {
      const place = message.current?.getBoundingClientRect();
      if (!place || pointerType === 'touch') return;
      const isAcross = clientX >= place.left && clientX <= place.right;
      const isOver = isAcross && clientY >= place.top && clientY <= place.bottom;
      if (isOver === isHeld) return;
      isHeld = isOver;
      if (isOver) slot.hold();
      else slot.release();
    };
    document.addEventListener('pointermove', follow);
    return () => document.removeEventListener('pointermove', follow);
  }, [document, message, slot]);
}
