/*
 * Shows a table that sets figures of the current period beside those of the previous one, each
 * shrunk to fit its cell.
 */
import styles from './comparison_table.module.css';
import { FittingFigure } from './fitting_figure.tsx';

interface Comparison {
  /**
   * Also the React key of the row, so no two rows of one table may share a label.
   */
  readonly label: string;
  /**
   * Finished text, with its unit if it has one: the table adds nothing to it.
   */
  readonly current: string;
  readonly prev: string;
}

interface ComparisonTableProps {
  readonly title: string;
  readonly rows: readonly Comparison[];
}

export function ComparisonTable({ title, rows }: ComparisonTableProps) {
  return (
    <div className={styles.panel}>
      <table className={styles.table}>
        <thead>
          <tr>
            <th scope="col" className={styles.title}>
              {title}
            </th>
            <th scope="col">本期</th>
            <th scope="col">上期</th>
          </tr>
        </thead>
        <tbody>
          {rows.map(({ label, current, prev }) => (
            <tr key={label}>
              <th scope="row">{label}</th>
              <td>
                <FittingFigure value={current} />
              </td>
              <td>
                <FittingFigure value={prev} />
              </td>
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
