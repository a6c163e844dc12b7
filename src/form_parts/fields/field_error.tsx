import styles from './field_error.module.css';

interface FieldErrorProps {
  /** Id of the error text, for `aria-describedby` of the field. */
  readonly id: string;
  /** The error text; empty while nothing is wrong. */
  readonly text: string;
}

/**
 * The text below a field that says what is wrong with it. It is always there, so that a screen reader tells of a new
 * one at once.
 */
export function FieldError({ id, text }: FieldErrorProps) {
  return (
    <p id={id} role="alert" className={styles.error}>
      {text}
    </p>
  );
}
