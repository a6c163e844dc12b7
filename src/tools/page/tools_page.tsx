import { useContext } from 'react';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { openTool, ToolGrid } from './tool_grid.tsx';

/** 工具箱: leads to all tools. */
export function ToolsPage() {
  const services = useContext(ServicesContext);
  const isPhone = usePhoneLayout();
  const { close } = usePageFrame();
  return (
    <ToolGrid
      onChoose={tool => {
        // A tool takes the place of this page. Only on a phone does the way back lead here.
        if (!isPhone) close();
        openTool(services, tool);
      }}
    />
  );
}
