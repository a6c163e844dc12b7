import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { openTool, ToolGrid } from './tool_grid.tsx';
import type { Tool } from './tools.tsx';

/** 工具箱 beside its button at the side of the window. */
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

/** The panel ends where the button ends, and covers none of the others. */
function besideOf(button: Anchor): Anchor {
  return {
    getBoundingClientRect() {
      const { left, right, bottom } = button.getBoundingClientRect();
      return { left: right + 8, right: 2 * right - left, top: bottom, bottom };
    },
  };
}
