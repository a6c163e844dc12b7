import LocalCafeOutlined from '@mui/icons-material/LocalCafeOutlined';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';

interface CourseEmptyDayProps {
  /** Without it there is no button. */
  readonly onAdd?: (() => void) | undefined;
}

/** A day without lessons. */
export function CourseEmptyDay({ onAdd }: CourseEmptyDayProps) {
  // There 新建 floats over it.
  const hasFloatingButton = usePhoneLayout();
  return (
    <EmptyState
      isQuiet
      icon={LocalCafeOutlined}
      text="这一天还没有课程"
      action={onAdd && !hasFloatingButton ? { label: '添加课程', run: onAdd } : undefined}
    />
  );
}
