/*
 * Lets the user type the name of a record's item and choose its icon and colour. Text goes from
 * the area to the form state, which may store it in another shape, and the handler then brings the
 * area and its cursor in line. The look goes the other way round: the button reads it from the
 * form's item, opens a dialog with it and hands the result back through the form.
 */
import LockOutlined from '@mui/icons-material/LockOutlined';
import { type ChangeEvent, useContext, useId } from 'react';
import { collapseLineBreaks } from '../../base/text/line_breaks.ts';
import { NameArea } from '../../form_parts/fields/name_area.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { showAppearanceDialog } from '../look/show_tracker_appearance.tsx';
import { TrackerIconTile } from '../look/tracker_item_icon.tsx';
import styles from './name_field.module.css';
import type { TrackerRecordFormState } from './tracker_record_form.ts';

interface NameFieldProps {
  readonly form: TrackerRecordFormState;
  /**
   * Called when Enter is pressed in the name, which itself takes no line breaks.
   */
  readonly onEnter: () => void;
}

/** The name of the item, behind its icon, which can be changed here. */
export function NameField({ form, onEnter }: NameFieldProps) {
  // A fixed name is read-only and gets no focus at the start; while the form is saving, the name
  // is read-only too.
  const { texts, item, nameError, isNameFixed, isSaving } = form;
  // Ties the message to the text area for screen readers. The paragraph is there even without an
  // error, so the reference holds and the alert can speak once text appears in it.
  const errorId = useId();
  const hint = item.isCheckIn ? '打卡名称，例如：背单词' : '记录名称，例如：跑步';

  function change({ target, nativeEvent }: ChangeEvent<HTMLTextAreaElement>) {
    // The cursor has to be read here, since setting the value further down moves it.
    const { value, selectionEnd } = target;
    // The form is told when an input method is still composing. The end of the composition hands
    // in the text once more without that flag, so the form gets the finished name as well.
    form.setTexts({ name: value }, 'isComposing' in nativeEvent && nativeEvent.isComposing === true);
    // If the form kept the text as typed, there is nothing to put right, and the cursor is left
    // alone.
    if (form.texts.name === value) return;
    // Line breaks were pasted. React would put the cursor at the end.
    target.value = form.texts.name;
    // Only the text before the cursor is collapsed, and its new length is the new place. With the
    // cursor at the end of a pasted text, that is the whole text, so the cursor stays at the end.
    const cursor = collapseLineBreaks(value.slice(0, selectionEnd)).length;
    target.setSelectionRange(cursor, cursor);
  }

  return (
    <div className={styles.field}>
      <LookButton form={form} />
      <div className={styles.texts}>
        <NameArea
          autoFocus={!isNameFixed}
          readOnly={isNameFixed || isSaving}
          aria-invalid={nameError !== ''}
          aria-describedby={errorId}
          placeholder={hint}
          enterKeyHint="next"
          value={texts.name}
          onChange={change}
          onCompositionEnd={event => form.setTexts({ name: event.currentTarget.value })}
          onEnter={onEnter}
        />
        <p id={errorId} role="alert" className={styles.error}>
          {nameError}
        </p>
        {form.isInherited && (
          <p className={styles.inherited}>
            <LockOutlined />
            已继承：{item.isCheckIn ? '打卡模式' : '数值记录'}
          </p>
        )}
      </div>
    </div>
  );
}

/**
 * Shows the look that the item has under its present name, and opens the dialog to change it.
 */
function LookButton({ form }: Pick<NameFieldProps, 'form'>) {
  const services = useContext(ServicesContext);
  // Read anew with the form's revision, because the look depends on the name as well: typing the
  // name of a known item can bring up its icon.
  const iconCodePoint = useNotifier(form.revision, () => form.item.look.iconCodePoint);
  // A colour of 0 is passed to the tile as undefined, so that the tile falls back to its own; the
  // dialog gets the 0 as it is.
  const colorValue = useNotifier(form.revision, () => form.item.look.colorValue);
  return (
    <Hint title="图标和颜色">
      <button
        type="button"
        aria-label="图标和颜色"
        className={styles.look}
        onClick={() =>
          showAppearanceDialog(services, { iconCodePoint, colorValue }, async look =>
            form.choose(item => item.setLook(look)),
          )
        }
      >
        <TrackerIconTile
          iconCodePoint={iconCodePoint}
          color={colorValue || undefined}
          size={32}
          iconSize={20}
        />
      </button>
    </Hint>
  );
}
