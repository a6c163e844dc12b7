import { useContext } from 'react';
import { openTool, ToolGrid } from '../../tools/page/tool_grid.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import styles from './all_tools_card.module.css';
import { MonthCardsContext } from './month_cards_context.tsx';

/** 快捷入口 of 月历: leads to all tools, on the chosen day. */
export function AllToolsCard() {
  const services = useContext(ServicesContext);
  const day = useContext(MonthCardsContext)?.date;
  return (
    <div className={styles.tools}>
      <ToolGrid isDense onChoose={tool => openTool(services, tool, day)} />
    </div>
  );
}
