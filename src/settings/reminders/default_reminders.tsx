/*
 * Shows the default reminders for timed and all-day items and writes each choice straight to the
 * settings. A choice from the list is stored as it is, while the custom one first goes through the
 * reminder editor and comes back as a number of minutes. Stored values outside the lists are still
 * shown, by means of the label passed as otherwise.
 */
import { parseInteger } from '../../base/text/stored_values.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { ChoiceField } from '../../form_parts/choice_field.tsx';
import { showReminderEditor } from '../../form_parts/reminders/show_reminder_editor.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useSettings } from '../panes/setting_rows.tsx';
import {
  allDayReminderChoices,
  customReminder,
  otherAllDayReminderLabel,
  otherTimedReminderLabel,
  reminderHourLabel,
  reminderHours,
  timedReminderChoices,
} from './reminder_choices.ts';

/** 默认提醒: the reminders with which new items begin. */
export function DefaultReminders() {
  const presenter = useService(presenterKey);
  const settings = useSettings();
  const { formReminderMode, formReminderModeAllDay, allDayReminderHour } = settings;

  // The custom choice is a command and is not stored itself: it opens the editor, and the setting
  // changes when a trigger comes back. Without one, the earlier mode stays.
  async function chooseFormReminderMode(choice: string) {
    if (choice !== customReminder) {
      settings.change({ formReminderMode: choice });
      return;
    }
    // A mode such as 'none' is no number, so the editor then opens without minutes to begin with.
    const minutes = parseInteger(formReminderMode) ?? undefined;
    const trigger = await showReminderEditor(presenter, { trigger: null, minutes });
    // Minutes are stored as text, like the fixed choices: an offset of 90 * microsPerMinute
    // becomes '90', which the field then labels 90 分钟前.
    if (trigger) settings.change({ formReminderMode: String(trigger.offset / microsPerMinute) });
  }

  // The hour for all-day items is hidden while their mode is 'none', but its stored value is left
  // alone and shows again with the next other mode.
  return (
    <SettingsGroup title="默认提醒">
      <SettingsRow
        title="普通事件提醒"
        trailing={
          <ChoiceField
            label="普通事件提醒"
            value={formReminderMode}
            options={timedReminderChoices}
            otherwise={otherTimedReminderLabel(formReminderMode)}
            onChange={chooseFormReminderMode}
          />
        }
      />
      <SettingsRow
        title="全天事件提醒"
        trailing={
          <>
            <ChoiceField
              label="全天事件提醒"
              value={formReminderModeAllDay}
              options={allDayReminderChoices}
              otherwise={otherAllDayReminderLabel(formReminderModeAllDay)}
              onChange={mode => settings.change({ formReminderModeAllDay: mode })}
            />
            {formReminderModeAllDay !== 'none' && (
              <ChoiceField
                label="全天事件提醒时间"
                value={allDayReminderHour}
                options={reminderHours}
                otherwise={reminderHourLabel(allDayReminderHour)}
                onChange={hour => settings.change({ allDayReminderHour: hour })}
              />
            )}
          </>
        }
      />
    </SettingsGroup>
  );
}
