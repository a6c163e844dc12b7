import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import PlaceOutlined from '@mui/icons-material/PlaceOutlined';
import { memo, useId, useState } from 'react';
import { collapseLineBreaks } from '../../base/text/line_breaks.ts';
import { TextRow } from '../../form_parts/fields/text_row.tsx';
import { ToggleGrid } from '../../form_parts/repeat/toggle_grid.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { SettingsGroup } from '../../ui_common/rows/settings_group.tsx';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import type { PeriodTime, Timetable } from '../data/timetable.ts';
import { adaptWeekMask, buildWeekMask, type WeekPattern, weekPatternOf } from '../data/week_mask.ts';
import { lessonPeriodText, periodRangeLabel } from '../lessons/lesson_texts.ts';
import type { CourseEditorState } from './course_editor_page.ts';
import type { CourseSlot } from './course_slots.ts';
import styles from './meeting_slot_editor.module.css';
import { MeetingWeekdayPicker } from './meeting_weekday_picker.tsx';
import { SuggestionMenuButton } from './suggestion_menu_button.tsx';

interface MeetingSlotEditorProps {
  readonly form: CourseEditorState;
  readonly slot: CourseSlot;
  /** From 1. */
  readonly number: number;
  /** Without it the slot stays. */
  readonly onDelete: ((id: string) => void) | undefined;
}

/** When a course is held: days, period and weeks, and where. What is typed elsewhere does not draw it again. */
export const MeetingSlotEditor = memo(function MeetingSlotEditor(props: MeetingSlotEditorProps) {
  const { form, slot, number, onDelete } = props;
  const { term, locations } = form;
  const titleId = useId();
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
            <span className={styles.caption}>上课节次</span>
            <PeriodField {...{ slot, term, onChange }} />
          </div>
          <Weeks {...{ slot, term, onChange }} />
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

const quickWeekdays = [
  {
    entries: [
      { value: [1, 2, 3, 4, 5], label: '工作日（周一至周五）' },
      { value: [1, 2, 3, 4, 5, 6, 7], label: '全周（周一至周日）' },
    ],
  },
];

/** A lesson of several periods stays as long as it is until another one is chosen. */
function PeriodField({ slot, term, onChange }: SlotPartProps) {
  const { periods } = term;
  const [first, last] = [slot.startPeriod, slot.endPeriod].map(
    number => periods.find(({ index }) => index === number) ?? periods.at(-1),
  );
  const label =
    first && last
      ? periodText(periodRangeLabel(term, first.index, last.index), first, last)
      : lessonPeriodText(slot.startPeriod, slot.endPeriod);
  const entries = periods.map(period => ({
    value: period.index,
    label: periodText(period.name, period, period),
    selected: period === first && period === last,
  }));
  return (
    <DropdownField
      label={label}
      semanticLabel={`上课节次：${label}`}
      choices={[{ entries }]}
      menuWidth={250}
      height={40}
      onChange={period => onChange({ startPeriod: period, endPeriod: period })}
    />
  );
}

function periodText(name: string, first: PeriodTime, last: PeriodTime): string {
  return first.hasTimes && last.hasTimes ? `${name} · ${first.start}–${last.end}` : name;
}

const patterns: readonly { readonly value: WeekPattern; readonly label: string }[] = [
  { value: 'every', label: '每周' },
  { value: 'odd', label: '单周' },
  { value: 'even', label: '双周' },
  { value: 'custom', label: '自定义' },
];

function Weeks({ slot: { weekMask }, term: { totalWeeks }, onChange }: SlotPartProps) {
  // Weeks that are chosen one by one stay in sight, also when they happen to be all odd ones.
  const [picksWeeks, setPicksWeeks] = useState(false);
  const pattern = picksWeeks ? 'custom' : weekPatternOf(weekMask);

  function choose(chosen: WeekPattern): void {
    setPicksWeeks(chosen === 'custom');
    if (chosen !== 'custom') onChange({ weekMask: buildWeekMask(totalWeeks, chosen) });
  }

  function toggle(week: number): void {
    setPicksWeeks(true);
    const weeks = [...adaptWeekMask(weekMask, totalWeeks)];
    weeks[week - 1] = weeks[week - 1] === '1' ? '0' : '1';
    onChange({ weekMask: weeks.join('') });
  }

  return (
    <>
      <div className={`${styles.part} ${styles.weeks}`}>
        <span className={styles.caption}>生效周次</span>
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
