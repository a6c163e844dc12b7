/*
 * Lets the user choose which recognized courses to import and open one of them to correct it. The
 * title button and the list keep no selection of their own: both read `page.preview` through
 * `useNotifier` on `page.changes`, and clicks go back to `page.select` or `page.editCourse`. A
 * tick therefore shows what the preview says, not what was last clicked.
 */
import EditRounded from '@mui/icons-material/EditRounded';
import Button from '@mui/material/Button';
import Checkbox from '@mui/material/Checkbox';
import { useId } from 'react';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { DottedText } from '../../ui_common/text_measure/dotted_text.tsx';
import type { Timetable } from '../data/timetable.ts';
import { describeWeekPattern } from '../grid/describe_week_pattern.ts';
import { periodRangeLabel } from '../lessons/lesson_texts.ts';
import { useCourseColors } from '../lessons/use_course_colors.tsx';
import type { CourseImportPage } from './course_import_page.ts';
import styles from './course_manager_sheet.module.css';
import type { RecognizedCourse } from './recognition_result.ts';

interface SheetProps {
  readonly page: CourseImportPage;
}

/** Shows all courses of the picture, also those that are left out. */
export async function showCourseManager(page: CourseImportPage): Promise<void> {
  await page.props.services
    .get(presenterKey)
    .showAdaptiveFormSheet('管理识别课程', () => <CourseList page={page} />, {
      titleButton: () => <SelectAllButton page={page} />,
      maxWidth: 560,
    });
}

function SelectAllButton({ page }: SheetProps) {
  const courses = useNotifier(page.changes, () => page.preview?.courses) ?? [];
  // One unticked course is enough to make this false: with 2 of 3 ticked, the button selects all
  // three, and only a further click clears them. It is also true for an empty list.
  const isAll = courses.every(({ selected }) => selected);
  const uuids = courses.map(({ course }) => course.uuid);
  return <Button onClick={() => page.select(uuids, !isAll)}>{isAll ? '取消全选' : '全选'}</Button>;
}

function CourseList({ page }: SheetProps) {
  // Before there is a preview, the empty object leaves `term` and `courses` undefined, and the
  // list renders without rows.
  const { courses, term } = useNotifier(page.changes, () => page.preview) ?? {};
  return (
    <ul className={styles.courses}>
      {term && courses?.map(one => <RecognizedCourseRow key={one.course.uuid} {...{ page, term, one }} />)}
    </ul>
  );
}

interface RowProps extends SheetProps {
  readonly term: Timetable;
  readonly one: RecognizedCourse;
}

/**
 * A component for each course, because `useId` and `useCourseColors` are hooks and must not be
 * called in the `map` of a list whose length can change.
 */
function RecognizedCourseRow({ page, term, one: { course, selected } }: RowProps) {
  const boxId = useId();
  // Names both the checkbox and, as its description, the edit button. Without it the checkbox
  // would be announced with the whole label, lessons included.
  const nameId = useId();
  const { uuid, name, teacher, defaultLocation, notes, meetings, colorValue } = course;
  // Empty fields are dropped so that no separator stands alone: a teacher 李建国 without a room but
  // with the note 实验 gives "李建国 · 实验". When all three are empty, the line is not rendered.
  const details = [teacher, defaultLocation, notes].filter(text => text !== '').join(' · ');
  return (
    <li className={selected ? `${styles.course} ${styles.selected}` : styles.course}>
      <label htmlFor={boxId} className={styles.choice} style={useCourseColors(colorValue, 0.12)}>
        <Checkbox
          checked={selected}
          onChange={(_, isOn) => page.select([uuid], isOn)}
          slotProps={{ input: { id: boxId, 'aria-labelledby': nameId } }}
        />
        <span className={styles.texts}>
          <strong id={nameId}>{name}</strong>
          {details && (
            <span>
              <DottedText text={details} />
            </span>
          )}
          {meetings.map(({ uuid: id, weekday, startPeriod, endPeriod, weekMask }) => (
            <small key={id}>
              {weekdayLabel(weekday, '周')} {periodRangeLabel(term, startPeriod, endPeriod)} ·{' '}
              {describeWeekPattern(weekMask)}
            </small>
          ))}
        </span>
      </label>
      <Button
        size="small"
        startIcon={<EditRounded />}
        aria-describedby={nameId}
        onClick={() => void page.editCourse(uuid)}
      >
        修正
      </Button>
    </li>
  );
}
