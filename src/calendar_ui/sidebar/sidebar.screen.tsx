/*
 * Shows the sidebar in the gallery with a working parent around it. The example holds the date,
 * the width and the collapsed state itself, so pressing a day, dragging the border and the toggle
 * button all act on the column.
 */
import { useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { SideBarToggleButton } from '../../ui_common/rows/side_bar_toggle_button.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { CalendarSidebar } from './calendar_sidebar.tsx';
import styles from './sidebar.screen.module.css';

export const screen: RegisteredScreen = {
  title: '日历侧栏',
  views: {
    例子: () => <Examples />,
  },
};

function Examples() {
  // Today is only the first value of the date. After that the date changes just through the small
  // month.
  const { today } = useService(deviceKey).clock;
  const [date, setDate] = useState(today);
  // The width lives as long as the example does: `onWidthChosen` does nothing here, so no width is
  // stored.
  const [width, setWidth] = useState(200);
  const [isCollapsed, setCollapsed] = useState(false);
  return (
    <main className={styles.page}>
      <CalendarSidebar
        form="column"
        collapsed={isCollapsed}
        width={width}
        onWidthChange={setWidth}
        onWidthChosen={() => {}}
        view="week"
        date={date}
        onDateChange={setDate}
      />
      <div className={styles.beside}>
        <SideBarToggleButton
          menuMode={false}
          collapsed={isCollapsed}
          onClick={() => setCollapsed(!isCollapsed)}
        />
        <div className={styles.drawer}>
          <CalendarSidebar form="drawer" />
        </div>
        <div className={styles.popover}>
          <CalendarSidebar form="popover" />
        </div>
      </div>
    </main>
  );
}
