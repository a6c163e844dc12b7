/*
 * Shows a date as wheels for year, month and day in a panel with the buttons to confirm or cancel.
 * Turns go to the `turn` methods of the picker, which wait until the wheels stand still.
 */
import type { ReactNode } from 'react';
import { WheelColumn } from '../wheels/wheel_column.tsx';
import { WheelPanel } from '../wheels/wheel_panel.tsx';
import { type DropdownDatePickerState, yearTexts } from './dropdown_date_picker.ts';

interface WheelDatePickerProps {
  readonly picker: DropdownDatePickerState;
  readonly calendarSwitch: ReactNode;
  readonly onConfirm: () => void;
  readonly onCancel: () => void;
}

/** The form of the date picker for phones. */
export function WheelDatePicker({ picker, calendarSwitch, onConfirm, onCancel }: WheelDatePickerProps) {
  // The places follow a turn at once, but the options follow the settled date: when the month
  // wheel moves from January to February, the day wheel keeps 31 entries for 200 ms.
  return (
    <WheelPanel header={calendarSwitch} onConfirm={onConfirm} onCancel={onCancel}>
      {picker.hasYear && (
        <WheelColumn
          label="年"
          options={yearTexts}
          value={picker.yearIndex}
          onChange={index => picker.turnYear(index)}
        />
      )}
      <WheelColumn
        label="月"
        options={picker.monthTexts}
        value={picker.monthIndex}
        onChange={index => picker.turnMonth(index)}
      />
      <WheelColumn
        label="日"
        options={picker.dayTextsWithWeekdays}
        value={picker.dayIndex}
        onChange={index => picker.turnDay(index)}
      />
    </WheelPanel>
  );
}
