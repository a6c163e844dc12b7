/*
 * Asks which term to show and then acts on the answer. The sheet closes with a term or with one of
 * two words, and the page is changed after that, not from within the sheet. The list of terms is a
 * component of its own that reports a press through a callback, so it can be used outside this
 * sheet too.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import CheckRounded from '@mui/icons-material/CheckRounded';
import EditCalendarOutlined from '@mui/icons-material/EditCalendarOutlined';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import { courseManagerKey } from '../data/course_manager.ts';
import type { Timetable } from '../data/timetable.ts';
import styles from './panels.module.css';
import type { CourseTimetablePage } from './timetable_page.ts';

/** Offers another term to look at, the settings of this one, and a new one. */
export async function showTermPicker(page: CourseTimetablePage): Promise<void> {
  const { services } = page.props;
  // Read once, when the sheet opens; the list inside it is drawn from this value.
  const { timetables } = services.get(courseManagerKey);
  const choice = await services.get(presenterKey).showAdaptiveFormSheet<Timetable | 'settings' | 'create'>(
    '选择课程表',
    close => (
      <>
        <TermList terms={timetables} current={page.currentTerm} onChoose={close} />
        <ul className={`${styles.terms} ${styles.further}`}>
          <li>
            <EditCalendarOutlined />
            <RowButton onClick={() => close('settings')}>
              <span className={styles.name}>当前学期设置</span>
              <span className={styles.days}>{page.currentTerm?.name}</span>
            </RowButton>
          </li>
          <li>
            <AddRounded />
            <RowButton onClick={() => close('create')}>新建学期</RowButton>
          </li>
        </ul>
      </>
    ),
    { maxWidth: 460 },
  );
  // The two words are compared first, since a term is recognised merely by being truthy. A sheet
  // closed without a choice matches no branch and leaves the page as it was. With no current term,
  // 'settings' passes undefined, which opens the form of a new term just as 'create' does.
  if (choice === 'create') await page.openTermSettings();
  else if (choice === 'settings') await page.openTermSettings(page.currentTerm ?? undefined);
  else if (choice) page.switchTerm(choice);
}

interface TermListProps {
  readonly terms: readonly Timetable[];
  readonly current: Timetable | null;
  readonly onChoose: (term: Timetable) => void;
  /**
   * Adds the length to the dates of each term, such as ` · 20周`.
   */
  readonly showsWeeks?: boolean;
}

export function TermList({ terms, current, onChoose, showsWeeks = false }: TermListProps) {
  return (
    <ul className={styles.terms}>
      {terms.map(term => {
        // Compared by uuid, since a saved change can replace the term with another object. Without
        // a current term the right side is undefined and no row is marked.
        const isCurrent = term.uuid === current?.uuid;
        return (
          <li key={term.uuid} className={isCurrent ? styles.current : ''}>
            <SchoolOutlined />
            <RowButton aria-current={isCurrent} onClick={() => onChoose(term)}>
              <span className={styles.name}>{term.name}</span>
              <span className={styles.days}>
                {term.termStart.formatDateKey()} — {term.termEnd.formatDateKey()}
                {showsWeeks && ` · ${term.totalWeeks}周`}
              </span>
            </RowButton>
            {isCurrent && <CheckRounded />}
          </li>
        );
      })}
    </ul>
  );
}
