/*
 * Shows one labelled figure as a dt and dd pair, which therefore belongs inside a dl; value and
 * unit go into FittingFigure together, so that they shrink as one.
 */
import { FittingFigure } from './fitting_figure.tsx';
import styles from './metric_card.module.css';

interface MetricCardProps {
  readonly label: string;
  readonly value: string;
  readonly unit: string;
  readonly isHighlighted?: boolean;
}

export function MetricCard({ label, value, unit, isHighlighted = false }: MetricCardProps) {
  return (
    <div className={`${styles.card} ${isHighlighted ? styles.highlighted : ''}`}>
      <dt>{label}</dt>
      <dd>
        <FittingFigure value={value} unit={unit} />
      </dd>
    </div>
  );
}
