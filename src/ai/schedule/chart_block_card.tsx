/*
 * Turns chart data from outside into a figure: a drawing, a table or, where neither is possible,
 * plain text. The type and the points that could be read decide which, so that wrong data ends in
 * the text form instead of an empty chart. The drawing code is a separate module that is imported
 * on demand, and its place stays empty until it has arrived.
 */
import type { ReactNode } from 'react';
import type { JsonObject } from '../../base/text/json_object.ts';
import { useFetched } from '../../ui_common/state/use_fetched.tsx';
import styles from './chart_block_card.module.css';
import { chartPoints, tableCells, writtenValue } from './chart_data.ts';

interface ChartBlockCardProps {
  /** The chart as it comes from outside: anything may be missing or wrong. */
  readonly chart: JsonObject;
}

/**
 * Defined outside the component, so that the hook gets the same function on every render.
 */
const fetchDrawing = async () => (await import('./chart_drawing.tsx')).ChartDrawing;

/** A chart or a table within an answer. */
export function ChartBlockCard({ chart }: ChartBlockCardProps) {
  const type = writtenValue(chart.type).toLowerCase();
  const points = chartPoints(chart);
  // A chart without a readable number is not drawn, because the drawing needs at least one point.
  // Such a 'pie' is no table either and ends in the text form.
  const isDrawn = (type === 'line' || type === 'bar' || type === 'pie') && points.length > 0;
  // Hooks must run in the same order on every render, so this comes before the first return.
  const Drawing = useFetched(fetchDrawing, isDrawn);
  const { header, body } = tableCells(chart);
  const texts = { title: writtenValue(chart.title), subtitle: writtenValue(chart.subtitle) };
  if (isDrawn) {
    return (
      <ChartCardFrame {...texts}>
        <div className={type === 'pie' ? styles.pie : styles.axes}>
          {Drawing && <Drawing {...{ type, points, title: texts.title, unit: writtenValue(chart.unit) }} />}
        </div>
      </ChartCardFrame>
    );
  }
  if (type === 'table' && header.length > 0 && body.length > 0) {
    return (
      <ChartCardFrame {...texts}>
        <TableCard header={header} body={body} />
      </ChartCardFrame>
    );
  }
  // The whole object is written out, also fields that the other forms ignore, and the notice takes
  // the place of its own subtitle.
  return (
    <ChartCardFrame title={texts.title} subtitle="图表数据格式暂不支持，已回退为文本展示。">
      <p className={styles.fallback}>{writtenValue(chart)}</p>
    </ChartCardFrame>
  );
}

interface ChartCardFrameProps {
  readonly title: string;
  readonly subtitle: string;
  readonly children: ReactNode;
}

function ChartCardFrame({ title, subtitle, children }: ChartCardFrameProps) {
  return (
    <figure className={styles.card}>
      {(title.trim() || subtitle.trim()) && (
        <figcaption className={styles.caption}>
          {title.trim() && <strong>{title}</strong>}
          {subtitle.trim() && <small>{subtitle}</small>}
        </figcaption>
      )}
      {children}
    </figure>
  );
}

function TableCard({ header, body }: ReturnType<typeof tableCells>) {
  // Cells have no names of their own, and the table never changes.
  const cells = (row: readonly string[], Cell: 'th' | 'td') =>
    // biome-ignore lint/suspicious/noArrayIndexKey: see above.
    row.map((text, place) => <Cell key={place}>{text}</Cell>);
  return (
    <div className={styles.table}>
      <table>
        <thead>
          <tr>{cells(header, 'th')}</tr>
        </thead>
        <tbody>
          {body.map((row, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: see above.
            <tr key={place}>{cells(row, 'td')}</tr>
          ))}
        </tbody>
      </table>
    </div>
  );
}
