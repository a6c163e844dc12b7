import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { type Anchor, besideOf } from '../../ui_common/menus/menu_place.ts';
import { openTool, ToolGrid } from './tool_grid.tsx';
import type { Tool } from './tools.tsx';

/** Opens 工具箱 beside its button at the side of the window. */
export async function showToolsPanel(services: Services, button: Anchor): Promise<void> {
  const tool = await services
    .get(presenterKey)
    .showAdaptiveFormSheet<Tool>('工具箱', close => <ToolGrid isDense onChoose={close} />, {
      anchor: besideOf(button),
      isTitleHidden: true,
      maxWidth: 304,
    });
  if (tool) openTool(services, tool);
}
