import { ChartsTooltipContainer, useAxesTooltip } from '@mui/x-charts/ChartsTooltip';
import styles from './chart_tooltip.module.css';

/** Shows the value of the point or bar under the pointer, or to which the arrow keys have led. */
export function AxisTooltip() {
  return (
    <ChartsTooltipContainer trigger="axis">
      <PointedAt />
    </ChartsTooltipContainer>
  );
}

function PointedAt() {
  const [pointedAt] = useAxesTooltip() ?? [];
  const value = pointedAt?.seriesItems[0]?.formattedValue;
  if (!value) return null;
  return (
    <div className={styles.tooltip}>
      {pointedAt.axisFormattedValue}
      <strong>{value}</strong>
    </div>
  );
}
