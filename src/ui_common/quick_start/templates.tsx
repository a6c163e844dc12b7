/*
 * Offers templates as buttons in two layouts that take the same props: a grid of cards and a strip
 * of chips. Neither remembers a choice: a press hands the template to `onChoose`, and the caller
 * does the rest. The colour of each template reaches the styles through `tintOf`.
 */
import type { ComponentType } from 'react';
import type { Color } from '../look/color.ts';
import { ScrollEdgeRow } from '../segments/scroll_edge_row.tsx';
import styles from './quick_start.module.css';
import { tintOf } from './tint.ts';

/** Something to begin with. */
export interface Template {
  /**
   * Tells the templates of one list apart for React, so it must be unique there.
   */
  readonly key: string;
  readonly name: string;
  readonly summary: string;
  readonly icon: ComponentType;
  readonly color: Color;
}

export interface TemplatesProps<T extends Template> {
  readonly templates: readonly T[];
  /**
   * Gets the very object from `templates`, so a caller with a richer type than `Template` finds
   * its own fields again.
   */
  readonly onChoose: (template: T) => void;
}

/** The templates on an empty page, which they fill. */
export function TemplateGrid<T extends Template>({ templates, onChoose }: TemplatesProps<T>) {
  return (
    <ul className={styles.grid}>
      {templates.map(template => (
        <li key={template.key}>
          <button
            type="button"
            className={styles.card}
            style={tintOf(template.color)}
            onClick={() => onChoose(template)}
          >
            <span className={styles.icon}>
              <template.icon />
            </span>
            <strong>{template.name}</strong>
            <small>{template.summary}</small>
          </button>
        </li>
      ))}
    </ul>
  );
}

/** The templates in one line that scrolls sideways. */
export function TemplateStrip<T extends Template>({ templates, onChoose }: TemplatesProps<T>) {
  // A chip has room for the name alone, so the summary is left out here.
  return (
    <ScrollEdgeRow>
      {templates.map(template => (
        <button
          key={template.key}
          type="button"
          className={styles.chip}
          style={tintOf(template.color)}
          onClick={() => onChoose(template)}
        >
          <span className={styles.icon}>
            <template.icon />
          </span>
          <span>{template.name}</span>
        </button>
      ))}
    </ScrollEdgeRow>
  );
}
