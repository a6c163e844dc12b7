/*
 * Draws the page on which a lesson is moved or cancelled, for itself, from its week on, or with
 * its whole course. One sheet object holds the fields and the rules for storing them; the
 * components read its fields while rendering and hand each input back through change or
 * setTargetDate. The form alone listens to the sheet and renders its parts again with it. After a
 * successful save the page closes first, then tells its opener, and offers to take a cancellation
 * back last.
 */
import AllInclusiveRounded from '@mui/icons-material/AllInclusiveRounded';
import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import EditCalendarOutlined from '@mui/icons-material/EditCalendarOutlined';
import EventBusyOutlined from '@mui/icons-material/EventBusyOutlined';
import LooksOneOutlined from '@mui/icons-material/LooksOneOutlined';
import NextPlanOutlined from '@mui/icons-material/NextPlanOutlined';
import NotesRounded from '@mui/icons-material/NotesRounded';
import NotificationsNoneRounded from '@mui/icons-material/NotificationsNoneRounded';
import PlaceOutlined from '@mui/icons-material/PlaceOutlined';
import SwapHorizRounded from '@mui/icons-material/SwapHorizRounded';
import TimelineRounded from '@mui/icons-material/TimelineRounded';
import useMediaQuery from '@mui/material/useMediaQuery';
import { type KeyboardEvent, useCallback, useContext, useState } from 'react';
import { collapseLineBreaks } from '../../base/text/line_breaks.ts';
import { dayText } from '../../calendar_core/days/date_texts.ts';
import { toSolarDate } from '../../calendar_core/lunar/picked_date.ts';
import { FieldPart } from '../../form_parts/fields/field_part.tsx';
import { GrowingField } from '../../form_parts/fields/growing_field.tsx';
import { TextRow } from '../../form_parts/fields/text_row.tsx';
import { FormPage } from '../../form_parts/form_frame/form_page.tsx';
import { showWheelDatePicker } from '../../month_grid/small/show_wheel_date_picker.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { isEnter } from '../../ui_common/keyboard/enter_key.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { SettingsRow } from '../../ui_common/rows/settings_row.tsx';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { CourseAdjustmentScope } from '../data/adjust_lesson.ts';
import type { CourseExceptionAction } from '../data/course_exception.ts';
import { periodRangeLabel, periodTimesText } from '../lessons/lesson_texts.ts';
import { PeriodRangeField } from '../lessons/period_range_field.tsx';
import { useCourseColors } from '../lessons/use_course_colors.tsx';
import { termLessonsKey } from '../lessons_of_days/term_lessons.ts';
import styles from './lesson_adjustment_sheet.module.css';
import { LessonAdjustmentSheet } from './lesson_adjustment_sheet.ts';
import type { LessonAdjustmentInput } from './open_lesson_adjustment.ts';

/** The page 调课与停课, where one lesson is moved or cancelled. */
export function LessonAdjustmentPage({ input }: { readonly input: LessonAdjustmentInput }) {
  const services = useContext(ServicesContext);
  const frame = usePageFrame();
  // The initializer runs once, so the page keeps one sheet, and what was typed into it, even when
  // it renders again with another input.
  const [sheet] = useState(() => new LessonAdjustmentSheet(services, input));
  // Leaving without a save tells the opener that nothing was stored.
  const leave = useCallback(() => input.onClosed(false), [input]);

  async function save(): Promise<void> {
    // On a failed save the page stays open with the fields as they were chosen; the sheet has
    // already told the reason.
    if (!(await sheet.save())) return;
    // The page has to be closed before the offer is made, as its message belongs to what lay
    // below.
    frame.close();
    // A save can succeed without storing anything, when nothing was changed or the lesson is gone.
    // hasAdjusted tells these cases apart, so true is not passed outright.
    input.onClosed(sheet.hasAdjusted);
    sheet.offerToTakeBack();
  }

  return <LessonAdjustmentForm sheet={sheet} onSave={save} onLeft={leave} />;
}

interface PartProps {
  readonly sheet: LessonAdjustmentSheet;
}

interface LessonAdjustmentFormProps extends PartProps {
  readonly onSave: () => void;
  readonly onLeft: () => void;
}

/** Moves or cancels a lesson, all later ones, or the whole course. */
export function LessonAdjustmentForm({ sheet, onSave, onLeft }: LessonAdjustmentFormProps) {
  // The sheet stays the same object while its fields change, so React would not notice by itself.
  // The parts below have no subscription of their own and depend on this one.
  useNotifier(sheet.revision);
  const { fields } = sheet;

  // Enter in a text area saves instead of breaking the line. Elsewhere, as on a button, the key
  // keeps its usual effect. It is caught in the capture phase, before the field handles it.
  function saveAtEnter(event: KeyboardEvent<HTMLElement>): void {
    if (!isEnter(event) || !(event.target instanceof HTMLTextAreaElement)) return;
    event.preventDefault();
    onSave();
  }

  // Cancelling hides day, periods and room, since a cancelled lesson has none. Their values stay
  // in the sheet and show again when another action is chosen. For the wider scopes a note on what
  // happens to the rules takes the place of reason and reminders.
  return (
    <FormPage title="调课与停课" saveLabel="确认" form={sheet} onSave={onSave} onLeft={onLeft}>
      <div className={styles.fields} onKeyDownCapture={saveAtEnter}>
        <AdjustedLesson sheet={sheet} />
        <SettingsGroup>
          <Choices sheet={sheet} />
          {fields.action !== 'cancel' && <Target sheet={sheet} />}
        </SettingsGroup>
        {fields.scope === 'occurrence' ? (
          <ForThisLesson sheet={sheet} />
        ) : (
          <p className={styles.note}>
            {fields.scope === 'future'
              ? '会从当前周起拆分上课规则，之前周次保持不变。'
              : '会直接修改整门课程的规则，所有有效周次都会变化。'}
          </p>
        )}
      </div>
    </FormPage>
  );
}

/** Reason and reminders, which are kept only with the adjustment of a single lesson. */
function ForThisLesson({ sheet }: PartProps) {
  // The switch for reminders goes when the lesson is cancelled, while the reason can be given for
  // either.
  const { action, reason, keepReminders } = sheet.fields;
  return (
    <SettingsGroup>
      <TextRow
        icon={<NotesRounded />}
        placeholder="调整原因（可选），例如：教师出差"
        value={reason}
        onChange={text => sheet.change({ reason: text })}
      />
      {action !== 'cancel' && (
        <SettingsSwitchRow
          fieldIcon={<NotificationsNoneRounded />}
          title="沿用原课程提醒"
          subtitle="关闭后，本次调整不会发送提醒"
          value={keepReminders}
          onChange={isKept => sheet.change({ keepReminders: isKept })}
        />
      )}
    </SettingsGroup>
  );
}

/**
 * Shows the lesson where its rules have it: the day of the rule and the usual periods. If it was
 * moved from Monday to Wednesday before, this still says Monday, while the rows for the target say
 * Wednesday.
 */
function AdjustedLesson({ sheet: { lesson, term, usualPeriods } }: PartProps) {
  const { course, ruleDate } = useService(termLessonsKey).calledByTerm(lesson);
  const periods = periodRangeLabel(term, usualPeriods.startPeriod, usualPeriods.endPeriod);
  return (
    <div className={styles.lesson} style={useCourseColors(course.colorValue, 0.12)}>
      <h2>{course.name}</h2>
      <p>
        {dayText(ruleDate)} · {periods} · 第{term.weekNumberOf(ruleDate)}周
      </p>
    </div>
  );
}

/**
 * The order here is that of the buttons, and the values go into the sheet as they are.
 */
const scopes: readonly Choice<CourseAdjustmentScope>[] = [
  { value: 'occurrence', label: '仅本次', icon: LooksOneOutlined },
  { value: 'future', label: '本周以后', shortLabel: '今后', icon: NextPlanOutlined },
  { value: 'wholeCourse', label: '整门课程', shortLabel: '整门', icon: AllInclusiveRounded },
];
/**
 * This page treats 'reschedule' and 'override' alike and shows the target for both; only 'cancel'
 * makes a difference to it.
 */
const actions: readonly Choice<CourseExceptionAction>[] = [
  { value: 'reschedule', label: '调课', icon: SwapHorizRounded },
  { value: 'cancel', label: '停课', icon: EventBusyOutlined },
  { value: 'override', label: '临时覆盖', shortLabel: '覆盖', icon: EditCalendarOutlined },
];

/**
 * T ties each list to the values of its field, so a scope cannot end up among the actions.
 */
interface Choice<T> {
  readonly value: T;
  readonly label: string;
  /** The label where there is little room, and none for icons. */
  readonly shortLabel?: string;
  /**
   * The type of one icon stands for that of them all. It is the component itself, not an element.
   */
  readonly icon: typeof SwapHorizRounded;
}

function Choices({ sheet }: PartProps) {
  // With noSsr the width is known at the first render, so a narrow screen does not start with the
  // wide buttons and then switch.
  const isNarrow = useMediaQuery('(width < 520px)', { noSsr: true });
  // The comma in the type parameter keeps TSX from reading it as a tag. On a narrow screen 本周以后
  // becomes 今后, while 调课 has no short label and stays as it is.
  const optionsOf = <T,>(choices: readonly Choice<T>[]) =>
    choices.map(({ value, label, shortLabel = label, icon }) =>
      isNarrow ? { value, label: shortLabel } : { value, label, icon },
    );
  return (
    <>
      <FieldPart label="调整范围">
        <SegmentedButtonGroup
          label="调整范围"
          expand
          value={sheet.fields.scope}
          options={optionsOf(scopes)}
          onChange={scope => sheet.change({ scope })}
        />
      </FieldPart>
      <FieldPart label="操作">
        <SegmentedButtonGroup
          label="操作"
          expand
          value={sheet.fields.action}
          options={optionsOf(actions)}
          onChange={action => sheet.change({ action })}
        />
      </FieldPart>
    </>
  );
}

/** When and where the lesson is held instead. */
function Target({ sheet }: PartProps) {
  const presenter = useService(presenterKey);
  const { fields, term, targetDate } = sheet;

  // Begins at the day chosen so far, which need not be the usual day of the lesson.
  async function pickTargetDate(anchor: Anchor): Promise<void> {
    // A wheel shows the days of the week, by which lessons go, and lists do not.
    const picked = await showWheelDatePicker(presenter, { initialDate: targetDate, anchor });
    // Nothing changes when the picker gives no day or the pick has no solar date.
    const day = picked && toSolarDate(picked);
    // The picker is not given the bounds of the term. The sheet checks them, and warns instead of
    // taking a day outside.
    if (day) sheet.setTargetDate(day);
  }

  // Both periods change in one step, so the sheet does not hold a new start with an old end. An
  // empty room means the usual one, as its placeholder says, and line breaks, as in pasted text,
  // are collapsed to keep the room on one line.
  return (
    <>
      <SettingsRow
        fieldIcon={<CalendarTodayOutlined />}
        title="调整到"
        trailing={dayText(targetDate)}
        onClick={event => pickTargetDate(event.currentTarget)}
      />
      <SettingsRow
        fieldIcon={<TimelineRounded />}
        title="目标节次"
        subtitle={periodTimesText(term, fields)}
        trailing={
          <span className={styles.periods}>
            <PeriodRangeField
              label="目标节次"
              term={term}
              value={fields}
              dash="—"
              onChange={({ startPeriod, endPeriod }) => sheet.change({ startPeriod, endPeriod })}
            />
          </span>
        }
      />
      <SettingsRow
        fieldIcon={<PlaceOutlined />}
        title="新教室"
        trailing={
          <GrowingField
            className={styles.room}
            aria-label="新教室"
            placeholder="与平时相同"
            value={fields.location}
            onChange={event => sheet.change({ location: collapseLineBreaks(event.target.value) })}
          />
        }
      />
    </>
  );
}
