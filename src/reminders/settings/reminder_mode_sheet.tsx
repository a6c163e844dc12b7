/*
 * Shows a sheet with the two ways in which reminders can ring on, and hands back the one that was
 * confirmed. The choice lives in the sheet's own state until the user presses 确定; nothing is
 * written to the settings here, which is left to the caller. A picture and a row of labelled
 * buttons set the same state, so either can be used.
 */
import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded';
import RadioButtonUncheckedRounded from '@mui/icons-material/RadioButtonUncheckedRounded';
import Button from '@mui/material/Button';
import { useState } from 'react';
import lightPicture from '../../../assets/images/reminder_modes.webp?url';
import darkPicture from '../../../assets/images/reminder_modes_dark.webp?url';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { Presenter } from '../../ui_common/dialogs/presenter.ts';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import styles from './reminder_mode_sheet.module.css';

type ReminderMode = AppSettings['reminderMode'];

/**
 * The buttons over the picture and the labelled ones are both built from this list, in this order,
 * while the picture is one fixed image. `as const` keeps each `mode` a literal, so that it can be
 * passed to `select` as it is.
 */
const modes = [
  {
    mode: 'alarm',
    label: '闹钟提醒',
    description: '像系统闹钟一样提醒；锁屏时可显示停止和稍后界面。',
  },
  {
    mode: 'notification',
    label: '通知提醒',
    description: '通过系统通知持续提醒，声音遵循静音和专注设置。',
  },
] as const;

/** Asks in which way reminders ring on. Null when the user turns away. */
export function showReminderModeSheet(
  presenter: Presenter,
  mode: ReminderMode,
): Promise<ReminderMode | null> {
  // `close` serves as `onConfirm`, so the promise yields the mode that was selected when 确定 was
  // pressed. Confirming without a change yields the mode passed in.
  return presenter.showAdaptiveFormSheet<ReminderMode>(
    '持续提醒方式',
    close => <ReminderModeSheet current={mode} onConfirm={close} />,
    { maxWidth: 420 },
  );
}

interface ReminderModeSheetProps {
  readonly current: ReminderMode;
  readonly onConfirm: (mode: ReminderMode) => void;
}

function ReminderModeSheet({ current, onConfirm }: ReminderModeSheetProps) {
  // `current` counts for the first render only. If the sheet opens with 'alarm' and the user taps
  // 通知提醒, `selected` is 'notification' while the setting is still 'alarm'.
  const [selected, select] = useState(current);
  const { brightness } = usePalette();
  return (
    <>
      <div className={styles.panel}>
        <div className={styles.picture}>
          <img src={brightness === 'dark' ? darkPicture : lightPicture} alt="" />
          {/* The buttons below say the same to the keyboard and to screen readers. */}
          {modes.map(({ mode }) => (
            <button
              key={mode}
              type="button"
              tabIndex={-1}
              aria-hidden
              className={styles.half}
              onClick={() => select(mode)}
            />
          ))}
        </div>
        <div className={styles.options}>
          {modes.map(({ mode, label }) => (
            <button
              key={mode}
              type="button"
              aria-pressed={mode === selected}
              className={styles.option}
              onClick={() => select(mode)}
            >
              {mode === selected ? <CheckCircleRounded /> : <RadioButtonUncheckedRounded />}
              {label}
            </button>
          ))}
        </div>
      </div>
      <p className={styles.description} aria-live="polite">
        {modes.find(({ mode }) => mode === selected)?.description}
      </p>
      <Button variant="contained" fullWidth className={styles.confirm} onClick={() => onConfirm(selected)}>
        确定
      </Button>
    </>
  );
}
