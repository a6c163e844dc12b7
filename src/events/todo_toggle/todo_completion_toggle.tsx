import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import RadioButtonUncheckedRounded from '@mui/icons-material/RadioButtonUncheckedRounded';
import { useContext } from 'react';
import { cssColor } from '../../ui_common/look/color.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { priorityColor } from '../range/view_entry.ts';
import styles from './todo_completion_toggle.module.css';
import { type TodoCompletionToggleProps, TodoCompletionToggleState } from './todo_completion_toggle.ts';
import { todoTicksKey } from './todo_ticks.ts';

interface ToggleViewProps extends TodoCompletionToggleProps {
  /** 12 in calendar cells, 20 in lists. */
  readonly iconSize?: number | undefined;
  /**
   * The button grows to this size while the icon keeps its own.
   */
  readonly minTouchSize?: number | undefined;
  /** -1 where there are hundreds, and the keyboard finds them elsewhere. */
  readonly tabIndex?: number | undefined;
}

/** The round check mark before a todo. */
export function TodoCompletionToggle({ iconSize = 20, minTouchSize, tabIndex, ...props }: ToggleViewProps) {
  const services = useContext(ServicesContext);
  // Where ticks is null, the state falls back to completedFallback and the button is disabled.
  const state = useViewState(TodoCompletionToggleState, { ...props, ticks: services.find(todoTicksKey) });
  const { todo, completed } = state;
  const Icon = completed ? CheckCircleOutlineRounded : RadioButtonUncheckedRounded;
  // An icon of 12 without a touch size gives 12, which is below 20 and gets the small style.
  const size = Math.max(iconSize, minTouchSize ?? 0);
  return (
    // biome-ignore lint/a11y/useSemanticElements: the browser's own box cannot be drawn as a circle.
    <button
      type="button"
      role="checkbox"
      aria-checked={completed}
      aria-label={todo?.title || '待办'}
      disabled={!state.isEnabled}
      tabIndex={tabIndex}
      className={size < 20 ? `${styles.toggle} ${styles.small}` : styles.toggle}
      style={{ width: size, height: size, color: todo ? cssColor(priorityColor(todo.priority)) : undefined }}
      onClick={event => {
        // Keeps the click from also reaching the handlers of the row or cell around the mark.
        event.stopPropagation();
        // The button itself is the anchor for questions that come with a tick.
        void state.toggle(event.currentTarget);
      }}
      onPointerDown={event => event.stopPropagation()}
    >
      <Icon style={{ fontSize: iconSize }} />
    </button>
  );
}
