import type { KeyboardEvent } from 'react';
import { useViewState } from '../state/use_view_state.tsx';
import styles from './width_splitter.module.css';
import { type WidthSplitterProps, WidthSplitterState, widthStep } from './width_splitter.ts';

const steps: Partial<Record<string, number>> = { ArrowLeft: -widthStep, ArrowRight: widthStep };

/**
 * The border between a side panel and what stands beside it, to be dragged. It takes no room: put it between the two
 * in a flex row.
 */
export function WidthSplitter(props: WidthSplitterProps) {
  const { label, width, minWidth, maxWidth } = props;
  const state = useViewState(WidthSplitterState, props);

  function step(event: KeyboardEvent): void {
    const by = steps[event.key];
    // With Alt the arrows go back and forth in the window's history.
    if (by === undefined || event.altKey) return;
    event.preventDefault();
    state.step(by);
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a rule cannot be moved.
    <div
      role="separator"
      aria-orientation="vertical"
      aria-valuenow={Math.round(width)}
      aria-valuemin={Math.round(minWidth)}
      aria-valuemax={Math.round(maxWidth)}
      aria-valuetext={`${Math.round(width)} 像素`}
      title={label}
      tabIndex={0}
      className={state.isDragging ? `${styles.splitter} ${styles.dragging}` : styles.splitter}
      onPointerDown={event => {
        if (event.button !== 0) return;
        event.currentTarget.setPointerCapture(event.pointerId);
        state.press(event.clientX);
      }}
      onPointerMove={event => state.move(event.clientX)}
      onLostPointerCapture={() => state.release()}
      onDoubleClick={() => state.restoreDefault()}
      onKeyDown={step}
    />
  );
}
