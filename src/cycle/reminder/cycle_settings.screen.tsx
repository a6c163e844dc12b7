/*
 * Registers three sample views of the settings sheet, all on the same fixed day: nothing recorded
 * yet, a period with the reminder on, and the same with an empty list of guests.
 */
import { DateTime } from '../../base/time/date_time.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { SampleCycles } from '../page/samples/sample_cycles.tsx';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { CycleReminderState } from '../rules/cycle_reminder_state.ts';
import { CycleSettingsSheet } from './cycle_settings_sheet.tsx';

const today = DateTime.wall(2027, 1, 10);
/**
 * Ended five days before the sample day, so the views that use it have a finished period to
 * forecast from.
 */
const periods = [new CyclePeriod({ start: DateTime.wall(2027, 1, 1), end: DateTime.wall(2027, 1, 5) })];
const reminders = new CycleReminderState({ show: true, reminders: true });

export const screen: RegisteredScreen = {
  title: '周期设置',
  views: {
    开始: () => (
      <SampleCycles today={today}>
        <CycleSettingsSheet />
      </SampleCycles>
    ),
    有提醒: () => (
      <SampleCycles today={today} periods={periods} reminders={reminders}>
        <CycleSettingsSheet />
      </SampleCycles>
    ),
    登录后: () => (
      <SampleCycles today={today} periods={periods} reminders={reminders} guests={[]}>
        <CycleSettingsSheet />
      </SampleCycles>
    ),
  },
};
