/*
 * Shows a sheet in which the user picks the reminder ringtone or the completion sound. A pick goes
 * to the shared settings panel at once, so closing the sheet without a result loses no choice. For
 * the ringtone, two more controls close the sheet with 'import' or 'test', which the promise hands
 * to the caller; the sheet does neither of them itself.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import CheckCircleRounded from '@mui/icons-material/CheckCircleRounded';
import RadioButtonUncheckedRounded from '@mui/icons-material/RadioButtonUncheckedRounded';
import Button from '@mui/material/Button';
import { useState } from 'react';
import type { Close, Presenter } from '../../ui_common/dialogs/presenter.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import type { ReminderSoundSettingsState, RingtoneAction, SoundKind } from './reminder_sound_settings.ts';
import styles from './sound_picker.module.css';

/** Opens the list of sounds, where each choice counts at once. Gives what is to be done when it is closed. */
export function showSoundPicker(
  presenter: Presenter,
  panel: ReminderSoundSettingsState,
  kind: SoundKind,
): Promise<RingtoneAction | null> {
  return presenter.showAdaptiveFormSheet<RingtoneAction>(
    kind === 'ringtone' ? '提醒铃声' : '完成提示音',
    close => <SoundPicker panel={panel} kind={kind} close={close} />,
    { maxWidth: 380 },
  );
}

interface SoundPickerProps {
  readonly panel: ReminderSoundSettingsState;
  readonly kind: SoundKind;
  readonly close: Close<RingtoneAction>;
}

function SoundPicker({ panel, kind, close }: SoundPickerProps) {
  // Read from the panel once, when the sheet opens; after that only choose moves the mark. A
  // selection changed elsewhere meanwhile does not show here.
  const [selected, select] = useState<string>(panel.selectedOf(kind));

  // Runs also for the option that is already selected: the state stays the same then, but the
  // panel is still told, which is how a second press sounds again.
  function choose(id: string) {
    select(id);
    panel.selectSoundOption(kind, id);
  }

  return (
    <div className={styles.groups}>
      <SettingsGroup>
        {panel.optionsOf(kind).map(({ id, label }) => (
          // Pressed again, it sounds again.
          <button
            key={id}
            type="button"
            aria-pressed={id === selected}
            className={styles.option}
            onClick={() => choose(id)}
          >
            {id === selected ? <CheckCircleRounded /> : <RadioButtonUncheckedRounded />}
            <span className={styles.label}>{label}</span>
          </button>
        ))}
      </SettingsGroup>
      {kind === 'ringtone' && (
        <>
          <SettingsGroup footnote="支持 5 秒以内的 WAV 音频">
            <SettingsRow
              title="导入铃声"
              icon={<AddRounded />}
              busy={panel.busy}
              onClick={() => close('import')}
            />
          </SettingsGroup>
          <Button className={styles.test} disabled={panel.busy} onClick={() => close('test')}>
            测试提醒
          </Button>
        </>
      )}
    </div>
  );
}
