import { type ReactNode, useId } from 'react';
import styles from './form_section.module.css';

interface FormSectionProps {
  readonly title: string;
  /** What stands at the end of the title's line, such as a button that adds something. */
  readonly action?: ReactNode;
  readonly children: ReactNode;
}

/** A part of a long form, with its title above the cards. */
export function FormSection({ title, action, children }: FormSectionProps) {
  const id = useId();
  return (
    <section aria-labelledby={id} className={styles.section}>
      <div className={styles.head}>
        <h2 id={id}>{title}</h2>
        {action}
      </div>
      {children}
    </section>
  );
}
