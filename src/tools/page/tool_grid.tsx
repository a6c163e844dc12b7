import ButtonBase from '@mui/material/ButtonBase';
import { type CSSProperties, useContext } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { RowList } from '../../ui_common/lists/row_list.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import styles from './tool_grid.module.css';
import { offeredTools, type Tool } from './tools.tsx';

interface ToolGridProps {
  readonly isDense?: boolean;
  readonly onChoose: (tool: Tool) => void;
}

export function ToolGrid({ isDense = false, onChoose }: ToolGridProps) {
  const services = useContext(ServicesContext);
  return (
    <RowList className={`${styles.tools} ${isDense ? styles.dense : ''}`}>
      {offeredTools(services).map(tool => (
        <li key={tool.label} data-row={tool.label}>
          <ButtonBase
            className={styles.tool}
            style={{ '--tool': tool.color } as CSSProperties}
            onClick={() => onChoose(tool)}
          >
            <span>
              <tool.icon />
            </span>
            {tool.label}
          </ButtonBase>
        </li>
      ))}
    </RowList>
  );
}

/** Opens a tool, on the given day where that makes a difference. */
export function openTool(services: Services, tool: Tool, day?: DateTime): void {
  services.get(usageEventsKey).record('open_tool_page', { page: tool.label });
  tool.open(services.get(pageOpenerKey), services.get(deviceKey).clock.today, day);
}
