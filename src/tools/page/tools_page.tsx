import ButtonBase from '@mui/material/ButtonBase';
import { type CSSProperties, useContext } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { type Tool, tools } from './tools.tsx';
import styles from './tools_page.module.css';

/** 工具箱: the way to all tools. What has no page yet is not offered. */
export function ToolsPage() {
  const services = useContext(ServicesContext);
  const pages = services.get(pageOpenerKey);
  const isPhone = usePhoneLayout();
  const { close } = usePageFrame();

  function open(tool: Tool) {
    services.get(usageEventsKey).record('open_tool_page', { page: tool.label });
    // A tool takes its place. Only on a phone does the way back lead here.
    if (!isPhone) close();
    tool.open(pages, services.get(deviceKey).clock.today);
  }

  return (
    <ul className={styles.tools}>
      {tools
        .filter(({ key }) => pages.canOpen(key))
        .map(tool => (
          <li key={tool.label}>
            <ButtonBase
              className={styles.tool}
              style={{ '--tool': tool.color } as CSSProperties}
              onClick={() => open(tool)}
            >
              <span>
                <tool.icon />
              </span>
              {tool.label}
            </ButtonBase>
          </li>
        ))}
    </ul>
  );
}
