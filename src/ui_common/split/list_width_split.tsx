import type { CSSProperties, ReactNode } from 'react';
import type { HingeSplit } from '../look/screen_layout.ts';
import { useCompactScreen, useHingeSplit } from '../look/use_screen.tsx';
import { aroundHinge } from './around_hinge.ts';
import { KeptPanel } from './kept_panel.tsx';
import { listWidthRange } from './list_width.ts';
import styles from './list_width_split.module.css';
import { useBox } from './use_box.tsx';
import { WidthSplitter } from './width_splitter.tsx';

interface ListWidthSplitProps {
  readonly list: ReactNode;
  readonly detail: ReactNode;
  /** The width that the user has set. The list is shown as wide as the window allows. */
  readonly listWidth: number;
  readonly onListWidthChange: (width: number) => void;
  readonly isListCollapsed?: boolean | undefined;
  /** Whether the details are hidden, where there is room for only one of the two. */
  readonly isDetailCollapsed?: boolean | undefined;
}

/** A list beside the details of what is chosen in it. Around a hinge, each takes one of the two panes. */
export function ListWidthSplit({
  list,
  detail,
  listWidth,
  onListWidthChange,
  isListCollapsed = false,
  isDetailCollapsed = false,
}: ListWidthSplitProps) {
  const [box, measure] = useBox();
  const range = listWidthRange(box.width, useCompactScreen());
  const width = Math.min(Math.max(listWidth, range.minWidth), range.maxWidth);
  const hinge = useHingeSplit();
  const areBothShown = !isListCollapsed && !isDetailCollapsed;
  const panes = areBothShown && hinge ? panesAround(hinge, box) : null;
  return (
    <div ref={measure} className={styles.split} style={panes?.split}>
      <KeptPanel visible={!isListCollapsed}>
        <div className={styles.list} style={panes?.list ?? (isDetailCollapsed ? { flex: 1 } : { width })}>
          {list}
        </div>
      </KeptPanel>
      {!panes && areBothShown && (
        <WidthSplitter
          label="调整列表宽度"
          width={width}
          {...range}
          defaultWidth={320}
          onWidthChange={onListWidthChange}
        />
      )}
      <KeptPanel visible={!isDetailCollapsed}>
        <div className={styles.detail} style={panes?.detail}>
          {detail}
        </div>
      </KeptPanel>
    </div>
  );
}

/** Puts the details on the first pane, and the list on the second. */
function panesAround(hinge: HingeSplit, box: DOMRectReadOnly) {
  const { isSideBySide, firstSize, gap } = aroundHinge(hinge, box);
  const split: CSSProperties = {
    flexDirection: isSideBySide ? 'row-reverse' : 'column-reverse',
    justifyContent: 'flex-end',
    gap,
  };
  return { split, detail: { flex: `0 0 ${firstSize}px` }, list: { flex: '1 1 0' } };
}
