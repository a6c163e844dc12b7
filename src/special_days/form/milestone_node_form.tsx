/*
 * Draws the two text fields for adding or changing a milestone. The texts and the error live in
 * the section, not here: typing goes to section.type, and submitting either closes the form or
 * puts an error in it. The component renders nothing while section.form is null.
 */
import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import { useEffect, useRef } from 'react';
import { digitsOf, typedDigits } from '../../form_parts/typed_digits.ts';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import styles from './milestone_section.module.css';
import type { AnniversaryMilestoneSection } from './milestone_section.ts';

interface MilestoneNodeFormProps {
  readonly section: AnniversaryMilestoneSection;
}

/** The form of a milestone: after how many days it is, and what that day is called. */
export function MilestoneNodeForm({ section }: MilestoneNodeFormProps) {
  // Serves both to focus the days field and to read its text once an input method has finished
  // composing.
  const daysField = useRef<HTMLInputElement>(null);
  const nameField = useRef<HTMLInputElement>(null);
  const { form } = section;
  // Depends on the form object rather than on its error text. A failed submit makes a new object,
  // so focus returns to the days even when the same error comes twice. Typing clears the error, so
  // the effect does not pull focus out of the name field.
  useEffect(() => {
    if (form?.error) daysField.current?.focus();
  }, [form]);
  // This return must stay below the hooks, since React needs them to run in the same order on
  // every render.
  if (!form) return null;
  const { days, name, editedDays, error } = form;
  return (
    <fieldset className={styles.form} aria-label={editedDays === null ? '添加纪念日期' : '修改纪念日期'}>
      <div className={styles.fields}>
        <TextField
          size="small"
          label="天数"
          autoFocus
          inputRef={daysField}
          value={days}
          error={error !== null}
          onChange={event => section.type({ days: typedDigits(event) })}
          onCompositionEnd={() => section.type({ days: digitsOf(daysField.current?.value ?? '') })}
          slotProps={{ htmlInput: { inputMode: 'numeric', maxLength: 5, enterKeyHint: 'next' } }}
          onKeyDown={event => {
            // Enter moves on to the name here and submits only from there.
            if (isEnter(event)) nameField.current?.focus();
          }}
        />
        <TextField
          size="small"
          label="名称（可选）"
          inputRef={nameField}
          value={name}
          onChange={event => section.type({ name: event.target.value })}
          slotProps={{ htmlInput: { maxLength: 12, enterKeyHint: 'done' } }}
          onKeyDown={event => {
            if (isEnter(event)) section.submitNodeForm();
          }}
        />
      </div>
      {error && (
        <p role="alert" className={styles.error}>
          {error}
        </p>
      )}
      <div className={styles.buttons}>
        <Button size="small" onClick={() => section.closeNodeForm()}>
          取消
        </Button>
        <Button size="small" variant="contained" onClick={() => section.submitNodeForm()}>
          {editedDays === null ? '添加' : '确定'}
        </Button>
      </div>
    </fieldset>
  );
}
