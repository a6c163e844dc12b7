/*
 * Draws the rows of 宜 or 忌 that were fitted beforehand; it does no measuring of its own. With
 * actions the chips are buttons that search for an activity or open the full list; without them
 * they are plain text. In both cases the label for screen readers is made from all names, not only
 * from those that found room.
 */
import ButtonBase from '@mui/material/ButtonBase';
import { useRef } from 'react';
import { Spoken } from '../../ui_common/cards/spoken.tsx';
import { Hint } from '../../ui_common/hints/hint.tsx';
import { useRowKeys } from '../../ui_common/lists/use_row_keys.tsx';
import styles from './activity_rows.module.css';
import { isActivity } from './activity_rows.ts';

export interface ActivityActions {
  /** Shows all that a day suits and forbids. */
  readonly onOpenFullActivities?: (() => void) | undefined;
  /** Searches for days that suit an activity. */
  readonly onSearchActivity?: ((activity: string) => void) | undefined;
}

interface ActivityRowsProps {
  readonly title: '宜' | '忌';
  /** The rows that there is room for. */
  readonly rows: readonly (readonly string[])[];
  /**
   * All names of the day, including those hidden behind the marker; they are used only for the
   * spoken text.
   */
  readonly names: readonly string[];
  /** What presses on the chips do. If null, they are only there to be read. */
  readonly actions: ActivityActions | null;
}

export function ActivityRows({ title, rows, names, actions }: ActivityRowsProps) {
  const area = useRef<HTMLDivElement>(null);
  // The keys work on the element behind this ref, so it has to be the one that holds the rows.
  const keys = useRowKeys(area);
  return (
    <section
      className={title === '宜' ? styles.yi : styles.ji}
      aria-label={actions ? `${title}：${names.join('、')}` : undefined}
    >
      <span className={styles.tag} aria-hidden>
        {title}
      </span>
      <div ref={area} className={styles.rows} {...keys}>
        {actions ? (
          <Rows rows={rows} chip={name => <ActivityButton key={name} name={name} {...actions} />} />
        ) : (
          <Spoken as={`${title}：${names.join('、')}`}>
            <Rows rows={rows} chip={name => <Chip key={name} name={name} />} />
          </Spoken>
        )}
      </div>
    </section>
  );
}

interface RowsProps {
  readonly rows: ActivityRowsProps['rows'];
  readonly chip: (name: string) => React.ReactNode;
}

function Rows({ rows, chip }: RowsProps) {
  // A row is known by its first name. Rows must therefore not be empty, and no two may begin with
  // the same name.
  return rows.map(row => (
    <div key={row[0]} className={styles.row} data-row={row[0]}>
      {row.map(chip)}
    </div>
  ));
}

function Chip({ name }: { readonly name: string }) {
  return <span className={name.startsWith('+') ? styles.marker : styles.chip}>{name}</span>;
}

function ActivityButton({
  name,
  onOpenFullActivities,
  onSearchActivity,
}: ActivityActions & { name: string }) {
  // Undefined for the marker, for sayings such as 诸事不宜, and where no search was given. The hint
  // and the press both follow from it: such a chip opens the full list instead, so "嫁娶" searches
  // while "+3项" shows everything.
  const search = isActivity(name) ? onSearchActivity : undefined;
  return (
    <Hint describeChild title={search ? `${name}，查询吉日` : '查看完整宜忌'}>
      <ButtonBase
        className={name.startsWith('+') ? styles.marker : styles.chip}
        onClick={() => (search ? search(name) : onOpenFullActivities?.())}
      >
        {name}
      </ButtonBase>
    </Hint>
  );
}
