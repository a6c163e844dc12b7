import LocalCafeOutlined from '@mui/icons-material/LocalCafeOutlined';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';

interface CourseEmptyDayProps {
  /** Adds a course. Without it there is no button. */
  readonly onAdd?: (() => void) | undefined;
}

/** A day without lessons. */
export function CourseEmptyDay({ onAdd }: CourseEmptyDayProps) {
  return (
    <EmptyState
      isQuiet
      icon={LocalCafeOutlined}
      text="这一天还没有课程"
      action={onAdd && { label: '添加课程', run: onAdd }}
    />
  );
}
