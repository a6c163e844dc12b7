/*
 * Shows a section with a button for an empty item, a strip of templates and, while there are
 * further filters, a button that clears them.
 */
import FilterListOffRounded from '@mui/icons-material/FilterListOffRounded';
import Button from '@mui/material/Button';
import type { ReactNode } from 'react';
import { SectionTitle } from '../../ui_common/quick_start/section_title.tsx';
import { type Template, TemplateStrip } from '../../ui_common/quick_start/templates.tsx';
import styles from './quick_create.module.css';

/**
 * T ties templates and onChoose together: the caller gets back its own kind of template, with any
 * fields it has beyond those of Template, and needs no cast.
 */
interface QuickCreateProps<T extends Template> {
  /** Creates an empty item. */
  readonly button: ReactNode;
  readonly templates: readonly T[];
  readonly onChoose: (template: T) => void;
  /** Null while there is no filter but the group. */
  readonly onClearFilters: (() => void) | null;
}

/** 快速创建, below the groups on phones. */
export function QuickCreate<T extends Template>(props: QuickCreateProps<T>) {
  const { button, templates, onChoose, onClearFilters } = props;
  return (
    <section className={styles.create}>
      <SectionTitle text="快速创建" trailing={button} />
      <TemplateStrip templates={templates} onChoose={onChoose} />
      {onClearFilters && (
        <Button startIcon={<FilterListOffRounded />} onClick={onClearFilters}>
          清除附加筛选
        </Button>
      )}
    </section>
  );
}
