import { useContext, useLayoutEffect } from 'react';
import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { taskBreakdownKey } from '../../todos/breakdown/task_breakdown.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';

/** Stands once, on the home page. All of the assistant is fetched when it is first opened. */
export function AssistantHost() {
  const services = useContext(ServicesContext);
  useLayoutEffect(() => {
    services.get(assistantEntryKey).showAIPopover = async (request = {}) => {
      const { showAIPopover } = await import('./show_ai_popover.tsx');
      await showAIPopover(services, request);
    };
    services.get(taskBreakdownKey).reviewSteps = async (todo, options) => {
      const { showTaskBreakdown } = await import('../breakdown/show_task_breakdown.tsx');
      await showTaskBreakdown(services, todo, options);
    };
  }, [services]);
  return null;
}
