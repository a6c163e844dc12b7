import type { SvgIconComponent } from '@mui/icons-material';
import ButtonBase from '@mui/material/ButtonBase';
import { type CSSProperties, useContext, useRef } from 'react';
import type { Services } from '../../../app_state/services.ts';
import { findTool } from '../../../tools/page/tools.tsx';
import { useRowKeys } from '../../../ui_common/lists/use_row_keys.tsx';
import { tabIcon } from '../../../ui_common/pages/tab_icons.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import type { CardSize } from '../../boards/card_size.ts';
import type { CardActions, CardProps } from '../card_props.ts';
import { inertWhileCutOff } from './inert_while_cut_off.tsx';
import styles from './tools_card.module.css';

/** 快捷入口. */
export function ToolsCard(props: CardProps) {
  return <QuickEntryGrid {...props} entries={quickEntries(useContext(ServicesContext))} />;
}

interface QuickEntry {
  readonly id: string;
  readonly label: string;
  readonly icon: SvgIconComponent;
}

const tabs = { calendar: '日程', todo: '待办', note: '便签', record: '追踪' };
const tools = {
  course: '课程表',
  birthday: '生日',
  countdown: '倒数日',
  date_calc: '日期计算',
  almanac: '老黄历',
  arrange: '排班',
  weather: '天气',
  upcoming_events: '近期事件',
};

/** All quick entries that have a page. */
function quickEntries(services: Services): readonly QuickEntry[] {
  return [
    ...Object.entries(tabs).map(([id, label]) => ({ id, label, icon: tabIcon(id) })),
    ...Object.entries(tools).flatMap(([id, label]) => {
      const tool = findTool(id, services);
      return tool ? [{ id, label, icon: tool.icon }] : [];
    }),
  ];
}

interface QuickEntryGridProps {
  readonly entries: readonly QuickEntry[];
  readonly size: CardSize;
  readonly actions: CardActions | null;
  readonly cornerInset: number;
}

function QuickEntryGrid({ entries, size, actions, cornerInset }: QuickEntryGridProps) {
  const card = useRef<HTMLDivElement>(null);
  const columns = size === 'small' ? 2 : 4;
  const rows = Math.min(size === 'large' ? 3 : 2, Math.ceil(entries.length / columns));
  const layout = { '--columns': columns, '--rows': rows, '--corner': `${cornerInset}px` } as CSSProperties;
  return (
    <div ref={card} className={styles.card} {...useRowKeys(card)}>
      <ul
        className={`${styles.grid} ${size === 'large' ? styles.large : ''}`}
        inert={!actions}
        style={layout}
      >
        {entries.slice(0, rows * columns).map(({ id, label, icon: Icon }) => (
          <li key={id} ref={inertWhileCutOff} data-row={id}>
            <ButtonBase className={styles.entry} onClick={() => actions?.openTool(id)}>
              <span className={styles.icon}>
                <Icon fontSize="inherit" />
              </span>
              <span className={styles.label}>{label}</span>
            </ButtonBase>
          </li>
        ))}
      </ul>
    </div>
  );
}
