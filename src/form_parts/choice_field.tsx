import { DropdownField } from '../ui_common/segments/dropdown_field.tsx';

interface ChoiceOption<T> {
  readonly value: T;
  readonly label: string;
  /** Once it is chosen. */
  readonly shortLabel?: string;
}

interface ChoiceFieldProps<T> {
  /** What is chosen here; read out before the choice. */
  readonly label: string;
  readonly value: T;
  readonly options: readonly ChoiceOption<T>[];
  readonly onChange: (value: T) => void;
  readonly height?: number;
}

/** One of several values, in a menu. */
export function ChoiceField<T>({ label, value, options, onChange, height = 34 }: ChoiceFieldProps<T>) {
  const entries = options.map(option => ({ ...option, selected: option.value === value }));
  const chosen = entries.find(entry => entry.selected);
  const text = chosen?.shortLabel ?? chosen?.label ?? '';
  return (
    <DropdownField
      label={text}
      semanticLabel={`${label}：${text}`}
      choices={[{ entries }]}
      height={height}
      onChange={onChange}
    />
  );
}
