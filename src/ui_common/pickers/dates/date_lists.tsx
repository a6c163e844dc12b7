/*
 * Lays out year, month and day as dropdown fields above the buttons that cancel or confirm. It
 * holds no state: texts and chosen places are read from the picker at each render, and a choice
 * goes back to the picker as an index. A choice counts at once here, through the `choose` methods,
 * whereas a turned wheel waits until it stands still.
 */
import Button from '@mui/material/Button';
import type { ReactNode } from 'react';
import { DialogButtons } from '../../dialogs/dialog_buttons.tsx';
import { DropdownField } from '../../segments/dropdown_field.tsx';
import styles from './date_lists.module.css';
import { type DropdownDatePickerState, lunarYearTexts, yearTexts } from './dropdown_date_picker.ts';

interface DateListsProps {
  readonly picker: DropdownDatePickerState;
  /** The switch between the calendars. False where there is nothing to switch. */
  readonly calendarSwitch: ReactNode;
  readonly onConfirm: () => void;
  readonly onCancel: () => void;
}

/** The form of the date picker for wide windows. */
export function DateLists({ picker, calendarSwitch, onConfirm, onCancel }: DateListsProps) {
  return (
    <>
      {calendarSwitch || <h2 className={styles.title}>{picker.isLunar ? '农历日期' : '公历日期'}</h2>}
      <div className={picker.isLunar ? `${styles.lists} ${styles.lunar}` : styles.lists}>
        {picker.hasYear && (
          <List
            label="年"
            options={picker.isLunar ? lunarYearTexts : yearTexts}
            value={picker.yearIndex}
            onChange={index => picker.chooseYear(index)}
          />
        )}
        <List
          label="月"
          options={picker.monthTexts}
          value={picker.monthIndex}
          onChange={index => picker.chooseMonth(index)}
        />
        <List
          label="日"
          options={picker.dayTexts}
          value={picker.dayIndex}
          onChange={index => picker.chooseDay(index)}
        />
      </div>
      <DialogButtons>
        <Button onClick={onCancel}>取消</Button>
        <Button variant="contained" onClick={onConfirm}>
          确定
        </Button>
      </DialogButtons>
    </>
  );
}

interface ListProps {
  readonly label: string;
  readonly options: readonly string[];
  /** The place of the chosen option. */
  readonly value: number;
  readonly onChange: (value: number) => void;
}

/**
 * Works with places and not with dates. In the lunar year 2020, place 3 is 四月, 4 is 闰四月 and 5 is
 * 五月, so a place in the month list must not be taken for a month number.
 */
function List({ label, options, value, onChange }: ListProps) {
  const entries = options.map((text, index) => ({ value: index, label: text, selected: index === value }));
  // `monthIndex` is -1 when the month is not in the list; the field then shows an empty text.
  const chosen = options[value] ?? '';
  return (
    <DropdownField
      label={chosen}
      semanticLabel={`${label}：${chosen}`}
      choices={[{ entries }]}
      onChange={onChange}
      height={42}
      fontSize={15}
    />
  );
}
