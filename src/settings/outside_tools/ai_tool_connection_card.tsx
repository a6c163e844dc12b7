/*
 * Draws the help for connecting an assistant: an intro, the prompt with its copy button, and a
 * list of facts. The prompt comes from the caller and the clipboard from the device service; both
 * go into AiToolConnectionState, whose copy method sets the status text shown above the prompt.
 */
import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import Button from '@mui/material/Button';
import { deviceKey } from '../../app_state/device_services.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { AiToolConnectionState } from './ai_tool_connection.ts';
import styles from './ai_tool_connection_card.module.css';

/**
 * Pairs of term and description, drawn in this order. The term is also the React key, so no two
 * may be the same.
 */
const facts = [
  ['使用条件', '请先在智能设置中开启外部工具访问，并保持Corvel日历运行。'],
  ['适用工具', '可访问本机文件并运行命令，或支持 MCP 的工具，例如 Codex、Claude Code、WorkBuddy。'],
  [
    '访问范围',
    '外部工具可以查询、新建、修改和删除接口支持的数据。请仅连接可信工具，可随时在智能设置中关闭访问。',
  ],
] as const;

interface AiToolConnectionCardProps {
  readonly prompt: string;
}

/** Tells how an assistant outside the app gets to the user's data, and has the text for it. */
export function AiToolConnectionCard({ prompt }: AiToolConnectionCardProps) {
  const { clipboard } = useService(deviceKey);
  // The state turns a refused write into a status text, so the button needs no error handling. The
  // prompt stays visible below for copying by hand.
  const connection = useViewState(AiToolConnectionState, { prompt, clipboard });
  return (
    <>
      <p className={styles.intro}>让 AI 助手帮你查询和管理日程、待办、便签、追踪记录和课程。</p>
      <section className={styles.prompt}>
        <header>
          <h3>接入提示词</h3>
          <Button size="small" startIcon={<ContentCopyRounded />} onClick={() => connection.copy()}>
            复制提示词
          </Button>
        </header>
        <p role="status">{connection.copyStatusText}</p>
        <p className={styles.text}>{prompt}</p>
      </section>
      <dl className={styles.facts}>
        {facts.map(([name, text]) => (
          <div key={name}>
            <dt>{name}</dt>
            <dd>{text}</dd>
          </div>
        ))}
      </dl>
    </>
  );
}
