import Button from '@mui/material/Button';
import type { KeyboardEvent, ReactNode } from 'react';
import { isEnter } from '../../keyboard/enter_key.ts';
import styles from './wheel_panel.module.css';

interface WheelPanelProps {
  readonly onConfirm: () => void;
  readonly onCancel: () => void;
  /** What stands between the buttons. */
  readonly header?: ReactNode;
  /** Wheels, side by side. */
  readonly children: ReactNode;
}

/** Wheels with their buttons above them, so that a thumb on the wheels does not cover these. */
export function WheelPanel({ onConfirm, onCancel, header, children }: WheelPanelProps) {
  function press(event: KeyboardEvent): void {
    if (!isEnter(event) || !(event.target instanceof Element) || event.target.role !== 'listbox') return;
    // The focus goes back to the control that opened the wheels, which the key would press.
    event.preventDefault();
    onConfirm();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the key is that of a wheel in it.
    <div onKeyDown={press}>
      <div className={styles.buttons}>
        <Button className={styles.cancel} onClick={onCancel}>
          取消
        </Button>
        {header}
        <Button variant="contained" className={styles.confirm} onClick={onConfirm}>
          确定
        </Button>
      </div>
      <div ref={takeFocus} className={styles.wheels}>
        {children}
      </div>
    </div>
  );
}

/** Gives the first wheel the focus: who has a keyboard types at once, such as 7, Tab, 30, Enter. */
function takeFocus(wheels: HTMLElement | null): void {
  wheels?.querySelector<HTMLElement>('[role=listbox]')?.focus({ preventScroll: true });
}
