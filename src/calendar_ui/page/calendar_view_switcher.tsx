/*
 * Turns the registered views into one list of items that serves both a segmented control and the
 * menu handed to it as its compact replacement. The caller holds the chosen view: a press on
 * either form goes to `onChange`, and the new choice is marked once `value` comes back changed.
 */
import type { CalendarView } from '../../app_state/enumerations.ts';
import { AdaptiveSegmentedControl } from '../../ui_common/segments/adaptive_segmented_control.tsx';
import { DropdownField } from '../../ui_common/segments/dropdown_field.tsx';
import type { RegisteredView } from './registered_view.tsx';

interface CalendarViewSwitcherProps {
  readonly views: readonly RegisteredView[];
  readonly value: CalendarView;
  readonly onChange: (view: CalendarView) => void;
  readonly dense: boolean;
}

/**
 * Switches between the views of the calendar: segments or, where they do not fit, a menu. Nothing for a single view.
 */
export function CalendarViewSwitcher({ views, value, onChange, dense }: CalendarViewSwitcherProps) {
  const current = views.find(({ id }) => id === value);
  // A `value` that is not among the views hides the switcher too, since the menu takes its label
  // and icon from `current`.
  if (views.length < 2 || !current) return null;
  const items = views.map(({ id, label, icon }) => ({
    value: id,
    label,
    icon,
    compactIcon: icon,
    selected: id === value,
  }));
  return (
    <AdaptiveSegmentedControl
      label="日历视图"
      value={value}
      items={items}
      onChange={onChange}
      dense={dense}
      compactReplacement={
        <DropdownField
          label={current.label}
          semanticLabel={`切换视图（${current.label}）`}
          icon={current.icon}
          iconColor="var(--cv-accent-text)"
          choices={[{ entries: items }]}
          onChange={onChange}
          menuWidth={140}
          height={dense ? 24 : 32}
          fontSize={dense ? 12 : 13}
        />
      }
    />
  );
}
