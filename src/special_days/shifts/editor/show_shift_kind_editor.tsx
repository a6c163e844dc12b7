/*
 * Shows a sheet in which one kind of shift is created or edited, and hands the outcome back as a
 * promise. The fields read from and write to a ShiftKindEditorState, so the plan is untouched
 * while the sheet is open. Submitting closes it with the finished kind, deleting closes it with
 * the word 'delete', and cancelling closes it with null. Applying the answer to a plan is the
 * caller's job.
 */
import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import { ClockTime } from '../../../base/time/clock_time.ts';
import { ColorPaletteRow } from '../../../ui_common/colors/color_palette_row.tsx';
import { DialogButtons } from '../../../ui_common/dialogs/dialog_buttons.tsx';
import { type Close, type Presenter, presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../../ui_common/menus/menu_place.ts';
import { showTimeDialPicker } from '../../../ui_common/pickers/times/show_time_dial_picker.tsx';
import { DropdownField } from '../../../ui_common/segments/dropdown_field.tsx';
import { SegmentedButtonGroup } from '../../../ui_common/segments/segmented_button_group.tsx';
import { useService } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import type { ShiftKind } from '../plan/shift_kind.ts';
import { ShiftKindEditorState, shiftColors } from './shift_kind_editor.ts';
import styles from './show_shift_kind_editor.module.css';

/** Opens the form of a kind of shift, without one for a new kind. Null when the user turns back. */
export function showShiftKindEditor(
  presenter: Presenter,
  kind: ShiftKind | null,
): Promise<ShiftKind | 'delete' | null> {
  // The type argument names what close may deliver besides null. The same kind decides the title
  // here and the delete button inside the form.
  return presenter.showAdaptiveFormSheet<ShiftKind | 'delete'>(
    kind ? '编辑班次' : '新建班次',
    close => <ShiftKindEditor kind={kind} close={close} />,
    { maxWidth: 420, growsDownwards: true },
  );
}

/**
 * The values are those of the form's skip flag, so the chosen segment goes to setSkip unchanged.
 */
const types = [
  { value: false, label: '普通班次' },
  { value: true, label: '跳过' },
];

interface ShiftKindEditorProps {
  readonly kind: ShiftKind | null;
  readonly close: Close<ShiftKind | 'delete'>;
}

function ShiftKindEditor({ kind, close }: ShiftKindEditorProps) {
  const presenter = useService(presenterKey);
  const form = useViewState(ShiftKindEditorState, { kind });

  // Deletes nothing itself: it only reports the wish to the caller. If the user declines, the
  // sheet stays open with its entries.
  async function askToDelete(): Promise<void> {
    const message = '删除后，这个排班周期中的对应班次也会被移除。';
    if (await presenter.showDeleteConfirmDialog(message, '删除班次')) close('delete');
  }

  // Name, times and color are drawn only for a normal shift. Their values live in the form state,
  // not in the fields, so removing the fields does not by itself lose them. Of the buttons, only
  // 确定 submits, as Material UI buttons are of type "button" unless told otherwise.
  return (
    // A form, since the browser submits none by the Enter that ends the typing of a Chinese word.
    <form
      noValidate
      className={styles.form}
      onSubmit={event => {
        // Without this the browser would submit the form itself and reload the page.
        event.preventDefault();
        // An empty answer means the entries cannot be used yet. The sheet then stays open, and the
        // name field shows whatever nameError holds.
        const finished = form.finish();
        if (finished) close(finished);
      }}
    >
      <SegmentedButtonGroup
        label="班次类型"
        value={form.skip}
        options={types}
        onChange={skip => form.setSkip(skip)}
        height={40}
        expand
        equalWidths
      />
      {!form.skip && (
        <>
          <TextField
            label="名称"
            placeholder="输入班次名称"
            autoFocus={!kind}
            value={form.name}
            error={form.nameError !== ''}
            helperText={form.nameError}
            onChange={event => form.setName(event.target.value)}
            slotProps={{
              htmlInput: { enterKeyHint: 'done', autoComplete: 'off' },
              formHelperText: { role: 'alert' },
            }}
          />
          <Times form={form} />
          <ColorPaletteRow value={form.color} onChange={color => form.setColor(color)} colors={shiftColors} />
        </>
      )}
      <DialogButtons>
        {kind && (
          <Button color="error" onClick={askToDelete}>
            删除
          </Button>
        )}
        <Button onClick={() => close(null)}>取消</Button>
        <Button type="submit" variant="contained">
          确定
        </Button>
      </DialogButtons>
    </form>
  );
}

/**
 * Start and end of a shift, which may also have no times at all. Null in form.times stands for
 * that: both fields then show their placeholder and the clear button is gone.
 */
function Times({ form }: { readonly form: ShiftKindEditorState }) {
  const presenter = useService(presenterKey);
  const { times } = form;

  // Shared by both fields, which differ only in the setter they pass. Dismissing the dial calls no
  // setter, so the old time stays.
  async function pick(time: ClockTime, anchor: Anchor, set: (time: ClockTime) => void): Promise<void> {
    const picked = await showTimeDialPicker(presenter, time, anchor);
    if (picked) set(picked);
  }

  // 8:00 and 16:00 are only where the dial starts when no time is set. They reach the form only if
  // the user confirms them.
  return (
    <div className={styles.times}>
      <DropdownField
        label={times?.start.toString() ?? '开始时间'}
        semanticLabel={`开始时间，${times?.start ?? '未设置'}`}
        onClick={event =>
          pick(times?.start ?? new ClockTime(8, 0), event.currentTarget, time => form.setStart(time))
        }
        height={40}
        fontSize={14}
      />
      <span aria-hidden="true">–</span>
      <DropdownField
        label={times?.end.toString() ?? '结束时间'}
        semanticLabel={`结束时间，${times?.end ?? '未设置'}`}
        onClick={event =>
          pick(times?.end ?? new ClockTime(16, 0), event.currentTarget, time => form.setEnd(time))
        }
        height={40}
        fontSize={14}
      />
      {times && <Button onClick={() => form.setTimes(null)}>清除</Button>}
    </div>
  );
}
