import type { Ref, TextareaHTMLAttributes } from 'react';
import styles from './growing_field.module.css';

interface GrowingFieldProps extends Omit<TextareaHTMLAttributes<HTMLTextAreaElement>, 'value'> {
  readonly value: string;
  readonly ref?: Ref<HTMLTextAreaElement> | undefined;
}

/** How many characters count for the height: more than any field shows. */
const enough = 1000;

/** A field as high as its text. Its class gives it letters, a `max-height` and `--field-padding`. */
export function GrowingField({ className = '', ...field }: GrowingFieldProps) {
  const text = (field.value || field.placeholder || '').slice(0, enough);
  return (
    <span className={`${styles.box} ${className}`} data-text={`${text} `}>
      <textarea rows={1} {...field} />
    </span>
  );
}
