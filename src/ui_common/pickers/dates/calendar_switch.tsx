import { SegmentedButtonGroup } from '../../segments/segmented_button_group.tsx';

interface CalendarSwitchProps {
  /** Whether dates are lunar ones. */
  readonly value: boolean;
  readonly onChange: (isLunar: boolean) => void;
  readonly minSegmentWidth: number;
}

const calendars = [
  { value: false, label: '公历' },
  { value: true, label: '农历' },
];

/** The switch between the two calendars, in pickers of dates. */
export function CalendarSwitch(props: CalendarSwitchProps) {
  return <SegmentedButtonGroup {...props} label="历法切换" options={calendars} equalWidths />;
}
