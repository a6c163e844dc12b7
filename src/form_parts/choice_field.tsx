import { DropdownField } from '../ui_common/segments/dropdown_field.tsx';

interface ChoiceFieldProps<T> {
  /** What is chosen here; read out before the choice. */
  readonly label: string;
  readonly value: T;
  readonly options: readonly { readonly value: T; readonly label: string }[];
  readonly onChange: (value: T) => void;
  readonly height?: number;
}

/** One of several values, in a menu. */
export function ChoiceField<T>({ label, value, options, onChange, height = 34 }: ChoiceFieldProps<T>) {
  const entries = options.map(option => ({ ...option, selected: option.value === value }));
  const text = entries.find(entry => entry.selected)?.label ?? '';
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
