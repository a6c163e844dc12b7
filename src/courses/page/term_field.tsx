import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import type { Timetable } from '../data/timetable.ts';
import { showTermPicker } from './show_term_picker.tsx';
import type { CourseTimetablePage } from './timetable_page.ts';

interface TermFieldProps {
  readonly page: CourseTimetablePage;
  readonly term: Timetable;
  readonly maxLines: number;
}

/** The name of the term that is shown. A press leads to the others. */
export function TermField({ page, term, maxLines }: TermFieldProps) {
  return (
    <DropdownField
      look="compact"
      label={term.name}
      semanticLabel={`${term.name}，选择课程表`}
      maxLines={maxLines}
      onClick={() => showTermPicker(page)}
    />
  );
}
