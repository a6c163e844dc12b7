/*
 * Draws the form and leaves its data to one `CustomRepeatEditorState`. The parts read the draft of
 * that state and send their changes back to it, and the summary, the choices on offer and the
 * finished rule are read from it again. 确定 hands the rule to `close`, 取消 hands over null. If the
 * end date is still missing, 确定 first asks for it, with the same function that the date button
 * uses.
 */
import Button from '@mui/material/Button';
import Collapse from '@mui/material/Collapse';
import RadioGroup from '@mui/material/RadioGroup';
import { deviceKey } from '../../app_state/device_services.ts';
import { FrequencyType, Weekday } from '../../app_state/enumerations.ts';
import { statutoryDayTableKey } from '../../calendar_core/days/statutory_day_table.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { isWorkdayRule } from '../../events/series/legal_day_mode.ts';
import { showDatePickerForStyle } from '../../month_grid/pickers/show_date_picker_for_style.tsx';
import { DialogButtons } from '../../ui_common/dialogs/dialog_buttons.tsx';
import { type Close, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { StickyFoot } from '../../ui_common/dialogs/sticky_foot.tsx';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { SmartSkipSwitch } from '../../ui_common/pickers/smart_skip_switch.tsx';
import { RadioRow } from '../../ui_common/rows/radio_row.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { ChoiceField } from '../choice_field.tsx';
import styles from './custom_repeat_editor.module.css';
import {
  CustomRepeatEditorState,
  type CustomRepeatOptions,
  frequencyUnits,
  lastDayOfMonth,
  mostWeeks,
} from './custom_repeat_editor.ts';
import { RepeatNumberStepper } from './repeat_number_stepper.tsx';
import { ToggleGrid } from './toggle_grid.tsx';

interface CustomRepeatEditorProps extends CustomRepeatOptions {
  readonly close: Close<RecurrenceRule>;
}

/**
 * The form for a repeat every so many days, weeks, months or years, on days of the user's choice. Shown by
 * `showCustomRepeatEditor`.
 */
export function CustomRepeatEditor({ close, ...options }: CustomRepeatEditorProps) {
  // Comes from the services and not from the caller, so it is added to the options here. The state
  // and the test for a workday rule below need the same table.
  const statutoryDays = useService(statutoryDayTableKey);
  const editor = useViewState(CustomRepeatEditorState, { ...options, statutoryDays });
  const { frequency } = editor.draft;
  const pickEnd = usePickEnd(editor);

  async function confirm(button: Anchor) {
    // Turning away from the date picker leaves the form open with its draft. `editor.rule` is read
    // only after the picker has answered, when the picked day is already in the draft; a rule read
    // before the `await` would lack it.
    if (!editor.isEndMissing || (await pickEnd(button))) close(editor.rule);
  }

  // The weekday and month parts exist only while their frequency is chosen, as `unmountOnExit`
  // removes them. What was chosen in them lies in the draft, so a part must not keep anything in a
  // state of its own. Leaving `smartSkipEnabled` out counts as on: only an explicit false takes
  // the handler away from the switch.
  return (
    <>
      <p className={styles.intro}>设置重复频率、重复时间和结束条件</p>
      <Frequency editor={editor} />
      <SmartSkipSwitch
        rule={editor.rule}
        isWorkdayRule={isWorkdayRule(editor.rule, options.start, statutoryDays)}
        onChange={options.smartSkipEnabled === false ? undefined : rule => editor.takeSkips(rule)}
      />
      <Collapse in={frequency === 'weekly'} unmountOnExit>
        <Weekdays editor={editor} />
      </Collapse>
      <Collapse in={frequency === 'monthly'} unmountOnExit>
        <DaysOfMonth editor={editor} />
      </Collapse>
      <End editor={editor} />
      <StickyFoot>
        <DialogButtons>
          <Button onClick={() => close(null)}>取消</Button>
          <Button variant="contained" onClick={event => confirm(event.currentTarget)}>
            确定
          </Button>
        </DialogButtons>
      </StickyFoot>
    </>
  );
}

/**
 * The parts are given the live state object, not a copy of the draft, so a change in one shows in
 * the others.
 */
interface PartProps {
  readonly editor: CustomRepeatEditorState;
}

const frequencies = FrequencyType.values.map(value => ({ value, label: frequencyUnits[value] }));
/**
 * `weekdayLabel` counts from 1 and `map` from 0, hence the added 1. The labels are right only
 * while `Weekday.values` stays in the order of the week.
 */
const weekdays = Weekday.values.map((value, index) => ({ value, label: weekdayLabel(index + 1) }));
const longWeekdays = Weekday.values.map((value, index) => ({
  value,
  label: weekdayLabel(index + 1, '星期'),
}));
/**
 * The values are those of `isByDate` itself, so the chosen segment goes into the draft as it is.
 */
const monthlyKinds = [
  { value: true, label: '指定日期' },
  { value: false, label: '指定周几' },
];

/**
 * The stepper starts at 1 and ends at 999, so an interval of 0 cannot come from here. Number and
 * unit are changed separately, each with a patch of one field.
 */
function Frequency({ editor }: PartProps) {
  const { frequency, interval } = editor.draft;
  return (
    <SettingsRow
      title="重复频率"
      subtitle={editor.summary}
      trailing={
        <span className={styles.line}>
          <RepeatNumberStepper
            label="间隔"
            value={interval}
            most={999}
            onChange={value => editor.change({ interval: value })}
          />
          <ChoiceField
            label="单位"
            value={frequency}
            options={frequencies}
            onChange={value => editor.change({ frequency: value })}
          />
        </span>
      }
    />
  );
}

/**
 * The grid only reports which day was pressed. Whether that adds or removes the day is decided by
 * `toggleWeekday`, so a rule about the last remaining day would belong there.
 */
function Weekdays({ editor }: PartProps) {
  return (
    <section className={styles.days}>
      <h3>每周重复日</h3>
      <ToggleGrid
        label="每周重复日"
        items={weekdays}
        chosen={editor.draft.weekdays}
        onToggle={weekday => editor.toggleWeekday(weekday)}
      />
    </section>
  );
}

/**
 * `isByDate` decides between the grid of dates and the field for a week and a weekday. The stepper
 * cannot show a number below 1, while a rule may count weeks from the end, such as -1 for the last
 * one. The field therefore works with `shownWeekNumber` and `chooseWeek` instead of a field of the
 * draft.
 */
function DaysOfMonth({ editor }: PartProps) {
  const { isByDate, monthDays, monthWeekday } = editor.draft;
  return (
    <section className={styles.days}>
      <h3>每月规则</h3>
      <SegmentedButtonGroup
        label="每月规则"
        value={isByDate}
        options={monthlyKinds}
        onChange={value => editor.change({ isByDate: value })}
        expand
      />
      {isByDate ? (
        <ToggleGrid
          label="每月重复日"
          items={editor.monthDayChoices.map(day => ({ value: day, label: dayLabel(day) }))}
          chosen={monthDays}
          onToggle={day => editor.toggleMonthDay(day)}
        />
      ) : (
        <>
          <div className={styles.line}>
            第
            <RepeatNumberStepper
              label="第几个"
              value={editor.shownWeekNumber}
              most={mostWeeks}
              onChange={number => editor.chooseWeek(number)}
            />
            个
            <ChoiceField
              label="星期"
              value={monthWeekday}
              options={longWeekdays}
              onChange={value => editor.change({ monthWeekday: value })}
            />
          </div>
          {editor.isLastWeek && <p className={styles.note}>没有第5个的月份取最后一个。</p>}
        </>
      )}
    </section>
  );
}

/**
 * A null `end` means that the series goes on without end, and the switch shows just that.
 * Switching it on starts with 'count', switching it off writes null. `count` and `until` are
 * fields of their own, and `end` tells which of them counts; stepping the number alone does not
 * choose 按次数.
 */
function End({ editor }: PartProps) {
  const { end, count } = editor.draft;
  return (
    <>
      <SettingsSwitchRow
        title="结束条件"
        subtitle="可按次数或日期结束"
        value={end !== null}
        onChange={isOn => editor.change({ end: isOn ? 'count' : null })}
      />
      <Collapse in={end !== null} unmountOnExit>
        <RadioGroup aria-label="结束条件">
          <RadioRow
            title="按次数"
            subtitle={end === 'count' && '总次数包含首次。'}
            selected={end === 'count'}
            onChange={() => editor.change({ end: 'count' })}
            trailing={
              <span className={styles.line}>
                <RepeatNumberStepper
                  label="次数"
                  value={count}
                  most={editor.mostTimes}
                  onChange={value => editor.change({ count: value })}
                />
                次
              </span>
            }
          />
          <RadioRow
            title="按日期"
            selected={end === 'until'}
            onChange={() => editor.change({ end: 'until' })}
            trailing={<EndButton editor={editor} />}
          />
        </RadioGroup>
      </Collapse>
    </>
  );
}

/**
 * Can be pressed only once 按日期 is chosen. Until a day has been picked it shows 请选择; after that it
 * shows the date in the time of the device.
 */
function EndButton({ editor }: PartProps) {
  const pickEnd = usePickEnd(editor);
  const { end, until } = editor.draft;
  return (
    <Button
      variant="outlined"
      size="small"
      disabled={end !== 'until'}
      onClick={event => pickEnd(event.currentTarget)}
    >
      {until?.toDeviceTime().formatDateKey() ?? '请选择'}
    </Button>
  );
}

/** Asks for the last day of the series. False when the user turns away. */
function usePickEnd(editor: CustomRepeatEditorState): (button: Anchor) => Promise<boolean> {
  // The services are fetched while rendering, since hooks may not be called from the event handler
  // that is returned.
  const presenter = useService(presenterKey);
  const { clock } = useService(deviceKey);
  return async button => {
    // Today is read at the press and not at rendering, so a form left open past midnight proposes
    // an end from the new day.
    const picked = await showDatePickerForStyle(presenter, editor.proposedEnd(clock.today), button);
    // Written before the answer is given, because `confirm` reads the rule right after it. A
    // dismissed picker leaves an earlier date as it was.
    if (picked) editor.change({ until: picked });
    return picked !== null;
  };
}

/**
 * Days above 0 are shown as they are: 15 gives 15. Negative ones count from the end of the month
 * and lose their sign, so -3 gives 倒数第3天; only `lastDayOfMonth` has a wording of its own.
 */
function dayLabel(day: number): string {
  if (day > 0) return String(day);
  return day === lastDayOfMonth ? '最后一天' : `倒数第${-day}天`;
}
