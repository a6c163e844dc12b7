/*
 * Lays out one lesson as a heading, rows of details and a row of buttons. The lesson gives its own
 * date, time and place, its course gives name, teacher and notes, and the term adds period names
 * and the week number. Details that are empty get no row. The handlers are not read here but
 * passed on to Buttons, which draws a button only for those it gets.
 */
import AccessTimeRounded from '@mui/icons-material/AccessTimeRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import InfoOutlined from '@mui/icons-material/InfoOutlined';
import NotesRounded from '@mui/icons-material/NotesRounded';
import PersonOutlineRounded from '@mui/icons-material/PersonOutlineRounded';
import PlaceOutlined from '@mui/icons-material/PlaceOutlined';
import RepeatRounded from '@mui/icons-material/RepeatRounded';
import SwapHorizRounded from '@mui/icons-material/SwapHorizRounded';
import Button from '@mui/material/Button';
import { dayText } from '../../calendar_core/days/date_texts.ts';
import { LinkedText } from '../../ui_common/links/linked_text.tsx';
import { cssColor } from '../../ui_common/look/color.ts';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { DetailRow } from '../../ui_common/rows/detail_row.tsx';
import type { Timetable } from '../data/timetable.ts';
import { describeWeekPattern } from '../grid/describe_week_pattern.ts';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';
import styles from './course_detail_sheet.module.css';
import { lessonTimeText, periodRangeLabel } from './lesson_texts.ts';

/**
 * Includes the handlers of the buttons, so that whatever is left after taking out the lesson, the
 * term and the weeks can be spread into Buttons unchanged.
 */
interface CourseDetailSheetProps extends ButtonsProps {
  readonly lesson: CourseOccurrence;
  readonly term: Timetable;
  readonly showsWeeks?: boolean | undefined;
}

/** A lesson to read, and what can be done with it. */
export function CourseDetailSheet({ lesson, term, showsWeeks, ...buttons }: CourseDetailSheetProps) {
  // The day in the heading comes from date, but the week number is counted from ruleDate, so the
  // two need not belong to the same week. The place is that of this lesson, not the default one of
  // the course.
  const { course, meeting, date, ruleDate, location, adjustment } = lesson;
  // Uses the names of the periods, while the time row falls back to their numbers. A lesson in an
  // untimed period 3 named 晚自习 thus has 晚自习 in the heading and 第3节 in the row.
  const periods = periodRangeLabel(term, meeting.startPeriod, meeting.endPeriod);
  // An empty place, teacher or note ends its condition with an empty string, which React draws as
  // nothing.
  return (
    <article className={styles.sheet}>
      <div className={styles.bar} style={{ background: cssColor(course.colorValue) }} />
      <h2 className={styles.name}>{course.name}</h2>
      <p className={styles.when}>
        {dayText(date)} · {periods} · 第{term.weekNumberOf(ruleDate)}周
      </p>
      <div className={styles.rows}>
        <DetailRow icon={<AccessTimeRounded titleAccess="时间" />}>{lessonTimeText(lesson)}</DetailRow>
        {location && <DetailRow icon={<PlaceOutlined titleAccess="地点" />}>{location}</DetailRow>}
        {course.teacher && (
          <DetailRow icon={<PersonOutlineRounded titleAccess="教师" />}>{course.teacher}</DetailRow>
        )}
        {showsWeeks && (
          <DetailRow icon={<RepeatRounded titleAccess="周次" />}>
            {describeWeekPattern(meeting.weekMask)}
          </DetailRow>
        )}
        {adjustment?.reason && <DetailRow icon={<InfoOutlined />}>调整原因：{adjustment.reason}</DetailRow>}
        {course.notes && (
          <DetailRow icon={<NotesRounded titleAccess="备注" />}>
            <div className={styles.notes}>
              <LinkedText text={course.notes} />
            </div>
          </DetailRow>
        )}
      </div>
      <Buttons {...buttons} />
    </article>
  );
}

/**
 * A handler that is left out or undefined removes its button; there is no disabled state.
 */
interface ButtonsProps {
  readonly onDelete?: (() => void) | undefined;
  readonly onAdjust?: (() => void) | undefined;
  readonly onEdit?: (() => void) | undefined;
}

function Buttons({ onDelete, onAdjust, onEdit }: ButtonsProps) {
  // Without this return, a lesson that can only be read would still get the row with its spacer.
  if (!onDelete && !onAdjust && !onEdit) return null;
  return (
    <div className={styles.buttons}>
      {onDelete && (
        <CvAppBarActionButton
          tooltip="删除课程"
          edge="start"
          icon={<DeleteOutlineRounded className={styles.delete} />}
          onClick={onDelete}
        />
      )}
      <span className={styles.space} />
      {onAdjust && (
        <Button startIcon={<SwapHorizRounded />} onClick={onAdjust}>
          调课 / 停课
        </Button>
      )}
      {onEdit && (
        <Button variant="contained" startIcon={<EditOutlined />} onClick={onEdit}>
          编辑课程
        </Button>
      )}
    </div>
  );
}
