import type { TodoGroupType } from '../../app_state/enumerations.ts';
import { AdaptiveSegmentedControl } from '../../ui_common/segments/adaptive_segmented_control.tsx';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import { todoViews } from './todo_views.tsx';

interface TodoViewSwitcherProps {
  readonly value: TodoGroupType;
  readonly onChange: (view: TodoGroupType) => void;
}

/** Switches between the views: with segments or, where they do not fit, with a menu. */
export function TodoViewSwitcher({ value, onChange }: TodoViewSwitcherProps) {
  // An unknown value shows the first view, 'date', as the label of the dropdown, though no entry
  // is then marked as selected. With no views at all this is undefined and the dropdown is left
  // out.
  const current = todoViews.find(({ id }) => id === value) ?? todoViews[0];
  const items = todoViews.map(({ id, label, icon }) => ({ value: id, label, icon, compactIcon: icon }));
  const entries = todoViews.map(({ id, label, icon, color }) => ({
    ...{ value: id, label, icon, iconColor: color },
    selected: id === value,
  }));
  return (
    <AdaptiveSegmentedControl
      label="待办视图"
      value={value}
      items={items}
      onChange={onChange}
      compactReplacement={
        current && (
          <DropdownField
            label={current.label}
            semanticLabel={`切换视图（${current.label}）`}
            icon={current.icon}
            iconColor="var(--cv-accent-text)"
            choices={[{ entries }]}
            onChange={onChange}
            menuWidth={140}
          />
        )
      }
    />
  );
}
