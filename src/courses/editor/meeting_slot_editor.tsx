/*
 * Draws the form section of one slot and sends each edit to the form state through changeSlot,
 * under the id of the slot. The days, periods, weeks and room come in by props and are not copied
 * here, so a control shows a new value only once the form has passed it back down. The only local
 * state is whether weeks are being picked one by one, which helps decide if the grid of weeks is
 * in sight. Cancelled lessons are asked of the form for the slot as it now stands.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import PlaceOutlined from '@mui/icons-material/PlaceOutlined';
import Button from '@mui/material/Button';
import { memo, useId, useState } from 'react';
import { collapseLineBreaks } from '../../base/text/line_breaks.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { TextRow } from '../../form_parts/fields/text_row.tsx';
import { ToggleGrid } from '../../form_parts/repeat/toggle_grid.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { Timetable } from '../data/timetable.ts';
import { adaptWeekMask, buildWeekMask, type WeekPattern, weekPatternOf } from '../data/week_mask.ts';
import { periodTimesText } from '../lessons/lesson_texts.ts';
import { PeriodRangeField } from '../lessons/period_range_field.tsx';
import type { CourseEditorState } from './course_editor_page.ts';
import type { CourseSlot } from './course_slots.ts';
import styles from './meeting_slot_editor.module.css';
import { MeetingWeekdayPicker } from './meeting_weekday_picker.tsx';
import { SuggestionMenuButton } from './suggestion_menu_button.tsx';

/**
 * The component is memoized and compares these by identity, so onDelete has to stay the same
 * function between drawings or the slots are all drawn again with their parent. It takes the id so
 * that one function can serve many slots.
 */
interface MeetingSlotEditorProps {
  readonly form: CourseEditorState;
  readonly slot: CourseSlot;
  /** The number of the slot, from 1. */
  readonly number: number;
  /** Deletes the slot. Undefined for one that must stay. */
  readonly onDelete: ((id: string) => void) | undefined;
}

/** One slot of a course: days, period and weeks, and where. What is typed elsewhere does not draw it again. */
export const MeetingSlotEditor = memo(function MeetingSlotEditor(props: MeetingSlotEditorProps) {
  const { form, slot, number, onDelete } = props;
  const { term, locations } = form;
  const titleId = useId();
  // Each control sends only the fields it changed, and the id tells the form which slot they
  // belong to.
  const onChange = (changes: Partial<CourseSlot>) => form.changeSlot(slot.id, changes);
  return (
    <section aria-labelledby={titleId} className={styles.container}>
      <SettingsGroup>
        <div className={styles.slot}>
          <div className={styles.head}>
            <h3 id={titleId}>时段 {number}</h3>
            {onDelete && (
              <CvAppBarActionButton
                icon={<DeleteOutlineRounded />}
                tooltip="删除时段"
                onClick={() => onDelete(slot.id)}
              />
            )}
          </div>
          <div className={styles.part}>
            <div className={styles.caption}>
              上课日 · 可多选
              <DropdownField
                look="compact"
                label="快捷选择"
                semanticLabel="快捷选择上课日"
                choices={quickWeekdays}
                menuWidth={220}
                onChange={weekdays => onChange({ weekdays })}
              />
            </div>
            <MeetingWeekdayPicker value={slot.weekdays} onChange={weekdays => onChange({ weekdays })} />
          </div>
          <div className={styles.part}>
            <span className={styles.caption}>
              上课节次
              <span>{periodTimesText(term, slot)}</span>
            </span>
            <PeriodRangeField label="上课节次" term={term} value={slot} dash="–" onChange={onChange} />
          </div>
          <Weeks {...{ slot, term, onChange }} />
          <CancelledLessons form={form} slot={slot} />
        </div>
        <TextRow
          icon={<PlaceOutlined />}
          aria-label="本时段教室（可选）"
          placeholder="留空使用默认教室"
          enterKeyHint="next"
          value={slot.location}
          onChange={text => onChange({ location: collapseLineBreaks(text) })}
          trailing={
            <SuggestionMenuButton
              tooltip="选择已有教室或地点"
              values={locations}
              onSelected={location => onChange({ location })}
            />
          }
        />
      </SettingsGroup>
    </section>
  );
});

interface SlotPartProps {
  readonly slot: CourseSlot;
  readonly term: Timetable;
  readonly onChange: (changes: Partial<CourseSlot>) => void;
}

/**
 * Both lists run in ascending order, as the weekdays of a slot must, because a choice is passed on
 * as it stands and replaces the days chosen before.
 */
const quickWeekdays = [
  {
    entries: [
      { value: [1, 2, 3, 4, 5], label: '工作日（周一至周五）' },
      { value: [1, 2, 3, 4, 5, 6, 7], label: '全周（周一至周日）' },
    ],
  },
];

const patterns: readonly { readonly value: WeekPattern; readonly label: string }[] = [
  { value: 'every', label: '每周' },
  { value: 'odd', label: '单周' },
  { value: 'even', label: '双周' },
  { value: 'custom', label: '自定义' },
];

/**
 * Shows which pattern the week mask follows, and a grid of single weeks when that is custom. The
 * mask holds one character for each week, week 1 at index 0, with '1' where the course is held.
 */
function Weeks({ slot: { weekMask }, term: { totalWeeks }, onChange }: SlotPartProps) {
  // Weeks that are chosen one by one stay in sight, also when they happen to be all odd ones.
  const [picksWeeks, setPicksWeeks] = useState(false);
  // The flag is false when the component mounts, so a slot that is opened anew shows the pattern
  // read from its mask, even if its weeks were picked singly before.
  const pattern = picksWeeks ? 'custom' : weekPatternOf(weekMask);

  function choose(chosen: WeekPattern): void {
    setPicksWeeks(chosen === 'custom');
    // Custom leaves the mask alone, so the grid starts from the weeks of the former pattern.
    // Another choice builds the mask anew for the whole term, and weeks picked singly are lost.
    if (chosen !== 'custom') onChange({ weekMask: buildWeekMask(totalWeeks, chosen) });
  }

  function toggle(week: number): void {
    // The grid may be showing only because the mask fits no pattern, with the flag still false.
    // Without this line, switching off week 2 in 1110 would give 1010, the odd weeks of a term of
    // four, and the grid would vanish under the pointer.
    setPicksWeeks(true);
    const weeks = [...adaptWeekMask(weekMask, totalWeeks)];
    // Weeks count from 1 and the array from 0, so week 3 flips index 2: 1010 becomes 1000. The
    // mask was spread into an array because the characters of a string cannot be assigned.
    weeks[week - 1] = weeks[week - 1] === '1' ? '0' : '1';
    onChange({ weekMask: weeks.join('') });
  }

  // The grid offers weeks 1 to totalWeeks and marks those whose character is '1', so 0110 marks
  // weeks 2 and 3.
  return (
    <>
      <div className={`${styles.part} ${styles.weeks}`}>
        <span className={styles.caption}>
          生效周次
          {pattern === 'custom' && (
            <Button
              size="small"
              className={styles.action}
              onClick={() => onChange({ weekMask: '0'.repeat(totalWeeks) })}
            >
              清空
            </Button>
          )}
        </span>
        <SegmentedButtonGroup
          label="生效周次"
          value={pattern}
          options={patterns}
          onChange={choose}
          height={36}
          expand
          equalWidths
        />
      </div>
      {pattern === 'custom' && (
        <div className={styles.weeks}>
          <ToggleGrid
            label="上课的周次"
            items={Array.from({ length: totalWeeks }, (_, at) => ({ value: at + 1, label: `${at + 1}` }))}
            chosen={[...weekMask].flatMap((held, at) => (held === '1' ? [at + 1] : []))}
            onToggle={toggle}
          />
        </div>
      )}
    </>
  );
}

/** The cancelled lessons among the weeks of a slot. Each can be held after all. */
function CancelledLessons({ form, slot }: Pick<MeetingSlotEditorProps, 'form' | 'slot'>) {
  // The form and the slot can stay the same objects when a lesson is held again, and props alone
  // would then not redraw this list. Listening to the revision of the form lets it follow.
  useNotifier(form.revision, () => form.fields.heldAgain);
  const cancelled = form.cancelledLessonsOf(slot);
  // This return has to stay below the hook, since React needs the same hooks to run in each
  // drawing.
  if (cancelled.length === 0) return null;
  return (
    <ul aria-label="已停课" className={`${styles.weeks} ${styles.cancelled}`}>
      {cancelled.map(lesson => {
        const { uuid, originalDate: day } = lesson;
        // The text is also part of the button's label, so that a screen reader can tell apart
        // several buttons with the same caption.
        const text = `第${form.term.weekNumberOf(day)}周 · ${monthDayText(day)} ${weekdayLabel(day.weekday, '周')}已停课`;
        return (
          <li key={uuid}>
            {text}
            <Button
              size="small"
              className={styles.action}
              aria-label={`恢复上课，${text}`}
              onClick={() => form.holdAgain(lesson)}
            >
              恢复上课
            </Button>
          </li>
        );
      })}
    </ul>
  );
}
