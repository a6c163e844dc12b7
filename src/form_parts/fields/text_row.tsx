import type { ReactNode, Ref, TextareaHTMLAttributes } from 'react';
import { GrowingField } from './growing_field.tsx';
import styles from './text_row.module.css';

interface TextRowProps
  extends Omit<TextareaHTMLAttributes<HTMLTextAreaElement>, 'value' | 'onChange' | 'placeholder'> {
  readonly icon: ReactNode;
  /** The hint in the empty field, and also the name of the field, unless it has another. */
  readonly placeholder: string;
  readonly value: string;
  readonly onChange: (text: string) => void;
  readonly trailing?: ReactNode;
  readonly ref?: Ref<HTMLTextAreaElement>;
}

/** A text in a card of a form. It grows with what is typed, up to a few lines. */
export function TextRow({ icon, placeholder, value, onChange, trailing, ...field }: TextRowProps) {
  return (
    // The whole row leads to the field.
    // biome-ignore lint/a11y/noLabelWithoutControl: it holds one.
    <label className={styles.row}>
      <span className={styles.icon}>{icon}</span>
      <GrowingField
        aria-label={placeholder}
        {...field}
        className={styles.field}
        placeholder={placeholder}
        value={value}
        onChange={event => onChange(event.target.value)}
      />
      {trailing}
    </label>
  );
}
