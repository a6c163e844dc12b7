import { ChartsTooltipContainer, useAxesTooltip } from '@mui/x-charts/ChartsTooltip';
import styles from './chart_tooltip.module.css';

/** Over the point or bar that is pointed at, or that the arrow keys have led to. */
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
