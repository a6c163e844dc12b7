/*
 * Shows the presets and one row for the user's own rule, all backed by one `RepeatChooserState`. A
 * press changes the state, which marks the row and, in a small window, may close the dialog by
 * itself. The own row either brings back the stored rule or opens the editor, whose answer goes
 * back into the state.
 */
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import RadioButtonCheckedRounded from '@mui/icons-material/RadioButtonCheckedRounded';
import RadioButtonUncheckedRounded from '@mui/icons-material/RadioButtonUncheckedRounded';
import Button from '@mui/material/Button';
import type { ReactNode } from 'react';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { isWorkdayRule } from '../../events/series/legal_day_mode.ts';
import { sheetRepeatLabel } from '../../events/texts/repeat_text.ts';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import { type Close, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { StickyFoot } from '../../ui_common/dialogs/sticky_foot.tsx';
import { useCompactScreen } from '../../ui_common/look/use_screen.tsx';
import { SmartSkipSwitch } from '../../ui_common/pickers/smart_skip_switch.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { RepeatOptions } from './custom_repeat_editor.ts';
import styles from './repeat_chooser.module.css';
import { type ChosenRepeat, RepeatChooserState, repeatPresets } from './repeat_chooser.ts';
import { showCustomRepeatEditor } from './show_custom_repeat_editor.tsx';

interface RepeatChooserProps extends RepeatOptions {
  readonly close: Close<ChosenRepeat>;
}

/** The list in which the repeat of an item is chosen. Shown by `showRepeatChooser`. */
export function RepeatChooser({ close, ...options }: RepeatChooserProps) {
  const presenter = useService(presenterKey);
  const statutoryDays = useService(statutoryDayTableKey);
  const isCompact = useCompactScreen();
  // `close` and `isCompact` go into the state because it decides itself when a choice is final.
  const chooser = useViewState(RepeatChooserState, { ...options, statutoryDays, isCompact, close });
  const { selected, custom, isCustomSelected } = chooser;
  // With a rule stored but a preset chosen, the first press on the own row only selects that rule
  // again, and the next one opens the editor. With nothing stored there is nothing to return to,
  // so the editor opens straight away.
  const opensEditor = custom === null || isCustomSelected;

  async function edit() {
    // `rule` has to come after the spread, or the rule that the dialog was opened with would win
    // over the present choice. Without a stored rule the editor starts from the chosen preset. A
    // null answer leaves the choice alone.
    const rule = await showCustomRepeatEditor(presenter, { ...options, rule: custom ?? selected });
    if (rule) chooser.takeCustom(rule);
  }

  // The labels of the presets serve as keys, so two presets must not read the same. The foot is
  // left out only in a small window without a repeat: there are no skips to set, and pressing that
  // row closes the dialog anyway.
  return (
    <>
      <div className={styles.rows}>
        {repeatPresets.map((rule, index) => (
          <Row
            key={sheetRepeatLabel(rule, {})}
            selected={index === chooser.presetIndex}
            onClick={() => chooser.choosePreset(index)}
          >
            {sheetRepeatLabel(rule, {})}
          </Row>
        ))}
        <Row selected={isCustomSelected} isOwn onClick={opensEditor ? edit : () => chooser.chooseCustom()}>
          {chooser.customLabel}
          {opensEditor && <ChevronRightRounded />}
        </Row>
      </div>
      {(selected || !isCompact) && (
        <StickyFoot className={styles.footer}>
          {selected && (
            <SmartSkipSwitch
              rule={selected}
              isWorkdayRule={isWorkdayRule(selected, options.start, statutoryDays)}
              onChange={options.smartSkipEnabled === false ? undefined : rule => chooser.takeSkips(rule)}
            />
          )}
          <DialogButtons>
            <Button onClick={() => close(null)}>取消</Button>
            <Button variant="contained" onClick={() => chooser.confirm()}>
              确定
            </Button>
          </DialogButtons>
        </StickyFoot>
      )}
    </>
  );
}

interface RowProps {
  readonly selected: boolean;
  readonly isOwn?: boolean;
  readonly onClick: () => void;
  readonly children: ReactNode;
}

/** A row of the list. It is no radio button: pressing the chosen one again means something too. */
function Row({ selected, isOwn = false, onClick, children }: RowProps) {
  // The capital letter matters: JSX takes a lower-case name for an HTML tag and not for a
  // component held in a variable.
  const Mark = selected ? RadioButtonCheckedRounded : RadioButtonUncheckedRounded;
  return (
    <button
      type="button"
      className={`${styles.row} ${isOwn ? styles.own : ''}`}
      aria-pressed={selected}
      onClick={onClick}
    >
      <Mark />
      {children}
    </button>
  );
}
