import Button from '@mui/material/Button';
import { type Presenter, presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SettingsSwitchRow } from '../../ui_common/rows/settings_switch_row.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { AiToolConnectionCard } from './ai_tool_connection_card.tsx';

const connectPromptText =
  '请使用Corvel日历的 MCP 工具处理我接下来与日历有关的请求。如尚未连接，请告诉我如何配置。修改或删除前，先核对目标和范围。';

function showAiToolConnectionDialog(presenter: Presenter): Promise<unknown> {
  return presenter.showSharedDialog(
    '连接 AI 助手',
    () => <AiToolConnectionCard prompt={connectPromptText} />,
    { width: 480, actions: close => <Button onClick={() => close(null)}>关闭</Button> },
  );
}

interface OutsideToolsRowProps {
  readonly value: boolean;
  readonly onChange: (isOn: boolean) => void;
}

/**
 * The switch that lets other programs reach the user's data. It belongs into 智能设置 as soon as the device can do that.
 * Until then only the gallery has it.
 */
export function OutsideToolsRow(props: OutsideToolsRowProps) {
  const presenter = useService(presenterKey);
  return (
    <SettingsSwitchRow
      title="外部工具访问"
      subtitle="允许其他 AI 工具查询和修改你的数据"
      onHelp={() => showAiToolConnectionDialog(presenter)}
      helpTooltip="连接 AI 助手"
      {...props}
    />
  );
}
