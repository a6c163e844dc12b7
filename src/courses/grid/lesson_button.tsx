/*
 * Draws one lesson as a button with its name, a mark if it has an adjustment, and the details that
 * the display settings ask for. What is seen follows those settings, while the label for screen
 * readers names teacher, place and notes whatever the settings are. Handlers for clicks and the
 * context menu come from the caller and are passed on to the button as they are.
 */
import SwapHorizRounded from '@mui/icons-material/SwapHorizRounded';
import type { DOMAttributes } from 'react';
import { DottedText } from '../../ui_common/text_measure/dotted_text.tsx';
import wholeLines from '../../ui_common/text_measure/whole_lines.module.css';
import type { CourseDisplay } from '../lessons/lesson_actions.ts';
import { lessonDetails } from '../lessons/lesson_texts.ts';
import { useCourseColors } from '../lessons/use_course_colors.tsx';
import type { CourseOccurrence } from '../lessons_of_days/course_occurrence.ts';
import styles from './lesson_button.module.css';

interface LessonButtonProps
  extends Pick<DOMAttributes<HTMLElement>, 'onClick' | 'onDoubleClick' | 'onContextMenu'> {
  readonly lesson: CourseOccurrence;
  readonly when: string;
  readonly display: CourseDisplay;
  readonly isWide?: boolean;
}

/** A lesson among the periods: its name and, where there is room, what else the user wants to see of it. */
export function LessonButton({ lesson, when, display, isWide = false, ...presses }: LessonButtonProps) {
  const { course, location, adjustment } = lesson;
  const { name, teacher, notes, colorValue } = course;
  // Details share one line, and notes begin a new one. If both are empty the result is '', which
  // counts as false below: the second block and the class for detailed tiles are then left out.
  const details = joined([lessonDetails(lesson, display).join(' · '), display.showNotes ? notes : ''], '\n');
  return (
    <button
      type="button"
      // Arrows lead there, not Tab.
      tabIndex={-1}
      className={isWide ? `${styles.tile} ${styles.wide}` : styles.tile}
      style={useCourseColors(colorValue, isWide ? 0.14 : 0.16)}
      aria-label={joined([name, when, teacher, location, notes], ' ')}
      {...presses}
    >
      <span className={details ? `${styles.texts} ${styles.detailed}` : styles.texts}>
        <span className={styles.head}>
          <span className={`${wholeLines.lines} ${styles.name}`}>{name}</span>
          {adjustment && <SwapHorizRounded className={styles.adjusted ?? ''} />}
        </span>
        {details && (
          <span className={styles.room}>
            <span className={`${wholeLines.lines} ${styles.details}`}>
              <DottedText text={details} />
            </span>
          </span>
        )}
      </span>
    </button>
  );
}

/**
 * Empty texts go before the rest is joined, so no separator is doubled or left at an end:
 * 'Algebra', '' and 'Room 2' with a space give 'Algebra Room 2'. A text of blanks is not empty and
 * stays.
 */
function joined(texts: readonly string[], separator: string): string {
  return texts.filter(text => text !== '').join(separator);
}
