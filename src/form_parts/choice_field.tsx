import { type Color, cssColor } from '../ui_common/look/color.ts';
import { DropdownField } from '../ui_common/segments/dropdown_field.tsx';
import type { SegmentIcon } from '../ui_common/segments/segment.tsx';

export interface ChoiceOption<T> {
  readonly value: T;
  readonly label: string;
  /** What the field shows once this option is chosen. */
  readonly shortLabel?: string;
  readonly icon?: SegmentIcon | undefined;
  readonly iconColor?: Color | undefined;
}

interface ChoiceFieldProps<T> {
  /** What is chosen here; read out before the choice. */
  readonly label: string;
  readonly value: T;
  readonly options: readonly ChoiceOption<T>[];
  /** What the field shows while the value is none of the options. */
  readonly otherwise?: string | undefined;
  readonly onChange: (value: T) => void;
  readonly height?: number;
}

/** A field for one of several values, to be chosen in a menu. */
export function ChoiceField<T>(props: ChoiceFieldProps<T>) {
  const { label, value, options, otherwise = '', onChange, height = 34 } = props;
  const entries = options.map(option => ({ ...option, selected: option.value === value }));
  const chosen = entries.find(entry => entry.selected);
  const text = chosen?.shortLabel ?? chosen?.label ?? otherwise;
  return (
    <DropdownField
      label={text}
      semanticLabel={`${label}：${text}`}
      choices={[{ entries }]}
      height={height}
      onChange={onChange}
      {...(chosen?.icon && { icon: chosen.icon })}
      {...(chosen?.iconColor !== undefined && { iconColor: cssColor(chosen.iconColor) })}
    />
  );
}
