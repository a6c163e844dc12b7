import AddRounded from '@mui/icons-material/AddRounded';
import ExpandMoreRounded from '@mui/icons-material/ExpandMoreRounded';
import { type ReactNode, useState } from 'react';
import { CvAppBarActionButton } from '../rows/cv_app_bar_action_button.tsx';
import { PanelCheckbox, type PanelCheckboxProps } from './panel_checkbox.tsx';
import styles from './panel_section.module.css';

interface PanelSectionProps {
  /** The title. Without one the section has no header, and does not fold. */
  readonly title?: string;
  /** A text beside the title, or below it where both have no room. */
  readonly note?: string;
  /** A checkbox before the arrow, for all rows of the section. */
  readonly checkbox?: PanelCheckboxProps | undefined;
  /** Buttons at the end of the header. The one that adds a row comes first: `PanelAddButton`. */
  readonly actions?: ReactNode;
  readonly startsFolded?: boolean;
  readonly children: ReactNode;
}

/** A part of a side panel that folds. */
export function PanelSection(props: PanelSectionProps) {
  const { title, note, checkbox, actions, startsFolded = false, children } = props;
  const [isOpen, setOpen] = useState(!startsFolded);
  return (
    <section className={styles.section} aria-label={title}>
      {title !== undefined && (
        <div className={styles.head}>
          {checkbox && <PanelCheckbox {...checkbox} />}
          <h2>
            <button type="button" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
              <ExpandMoreRounded className={styles.arrow} />
              <span className={styles.titles}>
                <span className={styles.title}>{title}</span>
                {note && (
                  <span className={styles.note}>
                    <span className={styles.dot}> · </span>
                    {note}
                  </span>
                )}
              </span>
            </button>
          </h2>
          {actions}
        </div>
      )}
      {isOpen && children}
    </section>
  );
}

interface PanelAddButtonProps {
  /** What the button is called: 新建清单 */
  readonly label: string;
  readonly onClick: () => void;
}

export function PanelAddButton({ label, onClick }: PanelAddButtonProps) {
  return (
    <CvAppBarActionButton icon={<AddRounded />} tooltip={label} density="compact" onClick={() => onClick()} />
  );
}
