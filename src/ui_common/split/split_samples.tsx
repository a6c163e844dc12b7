/*
 * Draws a list of weeks beside its details, with the list's width and whether it is collapsed kept
 * by the page. A drag of the border reports a new width through `setListWidth`, and the heading in
 * the details prints it. The weeks have a view state of their own: a click on one removes it and
 * shows a toast whose action brings it back.
 */
import Button from '@mui/material/Button';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import { type ToastCenter, toastCenterKey } from '../feedback/toast_center.ts';
import { useService } from '../state/services_context.tsx';
import { useViewState } from '../state/use_view_state.tsx';
import { ViewState } from '../state/view_state.ts';
import { ListWidthSplit } from './list_width_split.tsx';
import styles from './split_samples.module.css';

export function SplitSamples() {
  // The width asked for, not the one drawn: in a box of 500 pixels the list gets 200 at most,
  // while the heading still says 320.
  const [listWidth, setListWidth] = useState(320);
  const [isCollapsed, setIsCollapsed] = useState(false);
  return (
    <main className={styles.page}>
      <ListWidthSplit
        list={<Weeks />}
        detail={
          <div className={styles.detail}>
            <Button aria-pressed={!isCollapsed} onClick={() => setIsCollapsed(!isCollapsed)}>
              显示列表
            </Button>
            <h1>列表宽 {Math.round(listWidth)} 像素</h1>
          </div>
        }
        listWidth={listWidth}
        onListWidthChange={setListWidth}
        isListCollapsed={isCollapsed}
      />
    </main>
  );
}

/**
 * Stays whole, since `remove` filters into a new array.
 */
const allWeeks = Array.from({ length: 53 }, (_, index) => `第 ${index + 1} 周`);

class WeeksState extends ViewState<{ readonly toasts: ToastCenter }> {
  weeks = allWeeks;

  remove(week: string): void {
    this.update(() => {
      this.weeks = this.weeks.filter(other => other !== week);
    });
    const run = () =>
      this.update(() => {
        this.weeks = allWeeks;
      });
    this.props.toasts.showToast(`已移除${week}`, { action: { label: '撤销', run }, owner: this });
  }
}

/** A list of weeks, six to a screen, whatever its height. */
function Weeks() {
  // Built once, so removed weeks stay removed when the page is drawn again or the list is
  // collapsed and shown.
  const state = useViewState(WeeksState, { toasts: useService(toastCenterKey) });
  return (
    <div className={styles.list}>
      <TextField label="搜索" />
      <div className={styles.weeks}>
        {state.weeks.map(week => (
          <button key={week} type="button" onClick={() => state.remove(week)}>
            {week}
          </button>
        ))}
      </div>
    </div>
  );
}
