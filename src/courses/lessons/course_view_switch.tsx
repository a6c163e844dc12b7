import CalendarViewWeekRounded from '@mui/icons-material/CalendarViewWeekRounded';
import ViewAgendaOutlined from '@mui/icons-material/ViewAgendaOutlined';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import type { CourseViewMode } from './course_view_mode.ts';

/** The choices of the switch, also for menus where it has no room. */
export const courseViewOptions = [
  { value: 'week', label: '课表', icon: CalendarViewWeekRounded },
  { value: 'day', label: '按天', icon: ViewAgendaOutlined },
] as const;

interface CourseViewSwitchProps {
  readonly mode: CourseViewMode;
  readonly onChange: (mode: CourseViewMode) => void;
  /** The height of the toolbar's controls. */
  readonly height: number;
}

export function CourseViewSwitch({ mode, onChange, height }: CourseViewSwitchProps) {
  return (
    <SegmentedButtonGroup<CourseViewMode>
      label="课表视图"
      value={mode}
      options={courseViewOptions}
      onChange={onChange}
      height={height - 4}
      style="tonal"
    />
  );
}
