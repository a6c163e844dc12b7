/*
 * Draws the editor for one festival and passes each input on to a `HolidayFormState`. That object
 * owns the fields, the name check and the saving, while the component redraws whenever its
 * `revision` changes. Enter in a text row, the frame and the bar all use the same `save` function,
 * which reports success to the opener. While saving runs, the inputs are blocked in different ways
 * so that the fields stay as they are.
 */
import CelebrationOutlined from '@mui/icons-material/CelebrationOutlined';
import ShortTextRounded from '@mui/icons-material/ShortTextRounded';
import Slider from '@mui/material/Slider';
import { useId } from 'react';
import { TextRow } from '../../../form_parts/fields/text_row.tsx';
import { FormBar, FormFrame } from '../../../form_parts/form_frame/form_frame.tsx';
import { isEnter } from '../../../ui_common/keyboard/enter_key.ts';
import { putCaretAtEnd } from '../../../ui_common/keyboard/put_caret_at_end.tsx';
import { SettingsGroup } from '../../../ui_common/rows/settings_group.tsx';
import { SegmentedButtonGroup } from '../../../ui_common/segments/segmented_button_group.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import { HolidayDateSection } from './holiday_date_section.tsx';
import styles from './holiday_form.module.css';
import type { HolidayFormState, HolidayKind } from './holiday_form.ts';

const kinds: readonly { value: HolidayKind; label: string }[] = [
  { value: 'solar', label: '公历' },
  { value: 'lunar', label: '农历' },
  { value: 'variation', label: '动态' },
];

interface HolidayFormProps {
  /** Made and kept by whoever opens the form. */
  readonly form: HolidayFormState;
  /**
   * Called after a save that succeeded; if it did not, the form stays open with its contents.
   */
  readonly onSaved: () => void;
}

/** The form of a festival: its name, its day of each year, and whether it comes before others of that day. */
export function HolidayForm({ form, onSaved }: HolidayFormProps) {
  // The form is a mutable object that stays the same between renders, so React would not notice
  // its changes without this subscription.
  useNotifier(form.revision);
  // Connects the name field with its error message through `aria-describedby`, so that screen
  // readers read them together.
  const errorId = useId();
  const { fields, isSaving, isNew, isNameMissing } = form;

  async function save() {
    if (await form.save()) onSaved();
  }
  // Shared by both text rows. `readOnly` keeps the focus and the text in place during saving,
  // which disabling the field would not.
  const texts = {
    enterKeyHint: 'done',
    readOnly: isSaving,
    // Other keys pass through untouched. For Enter the browser's default action is stopped first,
    // so that the key does nothing besides saving.
    onKeyDown(event: React.KeyboardEvent) {
      if (!isEnter(event)) return;
      event.preventDefault();
      void save();
    },
  } as const;

  // The choice of kind is left out for a fixed rule, because the form writes that festival's
  // stored date back unchanged whatever kind is selected. The cards below are made `inert` during
  // saving, which blocks pointer and keyboard for the pickers and the slider at once. The error
  // message disappears as soon as the name is no longer blank, since `change` clears the flag.
  return (
    <FormFrame form={form} onSave={save}>
      {!form.isFixedRuleHoliday && (
        <SegmentedButtonGroup
          label="节日类型"
          value={fields.kind}
          options={kinds}
          onChange={kind => form.change({ kind })}
          enabled={!isSaving}
          height={36}
          expand
          equalWidths
        />
      )}
      <SettingsGroup>
        <TextRow
          {...texts}
          ref={putCaretAtEnd}
          icon={<CelebrationOutlined />}
          placeholder="节日名称"
          value={fields.name}
          onChange={name => form.setName(name)}
          autoFocus={isNew}
          aria-invalid={isNameMissing}
          aria-describedby={isNameMissing ? errorId : undefined}
        />
        {isNameMissing && (
          <p id={errorId} role="alert" className={styles.error}>
            请输入节日名称
          </p>
        )}
        <TextRow
          {...texts}
          icon={<ShortTextRounded />}
          placeholder="短名称（选填，用于日历显示）"
          value={fields.shortName}
          onChange={name => form.setShortName(name)}
        />
      </SettingsGroup>
      <div inert={isSaving} className={styles.cards}>
        <SettingsGroup title="日期设定">
          <HolidayDateSection form={form} />
        </SettingsGroup>
        <SettingsGroup title="节日优先级">
          <PriorityRow value={fields.priority} onChange={priority => form.change({ priority })} />
        </SettingsGroup>
      </div>
      <FormBar form={form} onSave={save} />
    </FormFrame>
  );
}

interface PriorityRowProps {
  readonly value: number;
  readonly onChange: (value: number) => void;
}

/**
 * The range is 0 to 10 in whole steps, and a new festival starts at 0. The slider's type also
 * allows a list of values for sliders with several thumbs, so `Number` narrows it to the single
 * one used here.
 */
function PriorityRow({ value, onChange }: PriorityRowProps) {
  return (
    <div className={styles.priority}>
      <p>相同日期多节日时，优先级高的优先显示</p>
      <span>低</span>
      <Slider
        aria-label="节日优先级"
        min={0}
        max={10}
        value={value}
        onChange={(_, priority) => onChange(Number(priority))}
      />
      <span>高</span>
      <output>{value}</output>
    </div>
  );
}
