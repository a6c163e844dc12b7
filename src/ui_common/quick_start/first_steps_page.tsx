import type { ReactNode } from 'react';
import styles from './first_steps_page.module.css';
import { SectionTitle } from './section_title.tsx';
import { type Template, TemplateGrid, type TemplatesProps } from './templates.tsx';

interface FirstStepsPageProps<T extends Template> extends TemplatesProps<T> {
  readonly hint: string;
  /** The button that begins without a template. */
  readonly action: ReactNode;
  /** What stands above the templates, where there is room for a welcome. */
  readonly children?: ReactNode;
}

/** Fills a page that is still empty. */
export function FirstStepsPage<T extends Template>(props: FirstStepsPageProps<T>) {
  const { hint, action, children, templates, onChoose } = props;
  return (
    <div className={styles.page}>
      <div className={styles.column}>
        {children}
        <SectionTitle text="快速开始" isLarge trailing={action} />
        <p className={styles.hint}>{hint}</p>
        <TemplateGrid templates={templates} onChoose={onChoose} />
      </div>
    </div>
  );
}
