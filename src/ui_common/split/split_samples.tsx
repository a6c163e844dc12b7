import ViewSidebarRounded from '@mui/icons-material/ViewSidebarRounded';
import TextField from '@mui/material/TextField';
import { useState } from 'react';
import { ToolbarIconButton } from '../cards/toolbar_icon_button.tsx';
import { ListWidthSplit } from './list_width_split.tsx';
import { useScrollPlace } from './scroll_place.tsx';
import styles from './split_samples.module.css';

export function SplitSamples() {
  const [listWidth, setListWidth] = useState(320);
  const [isCollapsed, setIsCollapsed] = useState(false);
  return (
    <main className={styles.page}>
      <ListWidthSplit
        list={<Weeks />}
        detail={
          <div className={styles.detail}>
            <ToolbarIconButton
              tooltip="显示列表"
              selected={!isCollapsed}
              onPressed={() => setIsCollapsed(!isCollapsed)}
            >
              <ViewSidebarRounded />
            </ToolbarIconButton>
            <h1>列表宽 {Math.round(listWidth)} 像素</h1>
          </div>
        }
        listWidth={listWidth}
        onListWidthChanged={setListWidth}
        isListCollapsed={isCollapsed}
      />
    </main>
  );
}

const weeks = Array.from({ length: 53 }, (_, index) => `第 ${index + 1} 周`);

/** Six to a screen, whatever its height. */
function Weeks() {
  const list = useScrollPlace<HTMLDivElement>();
  return (
    <div className={styles.list}>
      <TextField label="搜索" />
      <div ref={list} className={styles.weeks}>
        {weeks.map(week => (
          <button key={week} type="button">
            {week}
          </button>
        ))}
      </div>
    </div>
  );
}
