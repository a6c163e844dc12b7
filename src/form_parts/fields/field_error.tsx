import styles from './field_error.module.css';

interface FieldErrorProps {
  /** For the `aria-describedby` of the field. */
  readonly id: string;
  /** Empty while nothing is wrong. */
  readonly text: string;
}

/** What is wrong with the field above. Always there, so that a screen reader tells at once. */
export function FieldError({ id, text }: FieldErrorProps) {
  return (
    <p id={id} role="alert" className={styles.error}>
      {text}
    </p>
  );
}
