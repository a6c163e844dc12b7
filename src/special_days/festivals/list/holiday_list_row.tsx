/*
 * Draws one festival of the list, with its date or rule, a switch and the actions to edit and
 * delete it. The same two actions serve the swipe cell, the context menu and the menu of the
 * button, and a tap on the row runs the first. Switching and deleting go through the list state,
 * which also says in which direction the row is to move; the class for it and the two durations
 * are handed to the styles.
 */
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import EditOutlined from '@mui/icons-material/EditOutlined';
import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded';
import { type CSSProperties, type MouseEvent, useContext } from 'react';
import { holidayRuleText } from '../../../calendar_core/festivals/holiday_rule.ts';
import { presenterKey } from '../../../ui_common/dialogs/presenter.ts';
import { CompactSwitch } from '../../../ui_common/rows/compact_switch.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import { HighlightedText } from '../../../ui_common/rows/highlighted_text.tsx';
import { NamedRowButton } from '../../../ui_common/rows/named_row_button.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { SwipeCell } from '../../../ui_common/swipe/swipe_cell.tsx';
import { showHolidayEditor } from '../editor/show_holiday_editor.tsx';
import { yearlyDateText } from '../yearly_date_text.ts';
import { HolidayDateBadge } from './holiday_date_badge.tsx';
import { type HolidayListState, type ListedHoliday, moveMilliseconds } from './holiday_list.ts';
import styles from './holiday_list_row.module.css';

interface HolidayListRowProps {
  readonly list: HolidayListState;
  readonly row: ListedHoliday;
}

export function HolidayListRow({ list, row }: HolidayListRowProps) {
  const services = useContext(ServicesContext);
  // Take the shown state from isEnabled and not from holiday.enable: while a switched row waits to
  // move, the holiday carries the old value to keep its place in the order.
  const { holiday, isEnabled, move } = row;
  const { name } = holiday;
  const actions = [
    {
      label: '编辑',
      icon: EditOutlined,
      color: '#2196f3',
      run: () => showHolidayEditor(services, holiday.id),
    },
    { label: '删除', icon: DeleteOutlineRounded, color: '#f44336', run: () => list.delete(holiday) },
  ];
  // Taken by position, so editing has to stay first and deleting second. Swapped, a tap on the row
  // would ask to delete the festival.
  const [edit, remove] = actions;

  // Each entry carries its function as the value, so the menu hands back what is to be run. The
  // comparison with remove marks deleting as destructive.
  const entries = actions.map(({ label, icon, run }) => ({
    ...{ value: run, label, icon },
    destructive: run === remove?.run,
  }));
  const presenter = services.get(presenterKey);

  async function openMenuAt({ clientX, clientY }: MouseEvent) {
    const run = await presenter.showSectionedMenu([{ entries }], { left: clientX, top: clientY });
    // When the menu gives no value, there is nothing to run.
    await run?.();
  }

  // The element is taken from the event as the handler is called, before any waiting, because
  // currentTarget is only set while the event is being handled.
  async function openMenuBelow({ currentTarget }: MouseEvent) {
    const run = await presenter.showAnchoredMenu([{ entries }], currentTarget);
    await run?.();
  }

  return (
    <li
      className={move ? styles[move] : ''}
      style={
        {
          '--pause': `${moveMilliseconds.pause}ms`,
          '--leave': `${moveMilliseconds.leave}ms`,
        } as CSSProperties
      }
    >
      <SwipeCell startActions={() => []} endActions={() => actions}>
        {/* biome-ignore lint/a11y/noStaticElementInteractions: the button of the row opens the same menu. */}
        <div
          className={isEnabled ? styles.row : `${styles.row} ${styles.off}`}
          onContextMenu={event => {
            // Keeps the browser's own context menu from opening as well.
            event.preventDefault();
            void openMenuAt(event);
          }}
        >
          <HolidayDateBadge holiday={holiday} isEnabled={isEnabled} />
          <NamedRowButton
            name={<HighlightedText text={name} query={list.query} />}
            details={[holiday.type === 'variation' ? holidayRuleText(holiday) : yearlyDateText(holiday)]}
            className={styles.texts}
            onClick={edit?.run}
          />
          <CompactSwitch
            value={isEnabled}
            onChange={on => list.setEnabled(holiday, on)}
            label={`在日历显示${name}`}
          />
          <CvAppBarActionButton
            icon={<MoreHorizRounded />}
            tooltip="更多"
            density="compact"
            edge="end"
            onClick={openMenuBelow}
          />
        </div>
      </SwipeCell>
    </li>
  );
}
