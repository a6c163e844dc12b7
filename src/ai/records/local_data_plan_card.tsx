import { useContext } from 'react';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { ChatCard } from '../conversation/chat_card.ts';
import type { ContentOf } from '../conversation/messages.ts';
import { confirmLocalDataPlan } from './confirm_plan.ts';
import { PlanConfirmCard } from './plan_confirm_card.tsx';

interface LocalDataPlanCardProps {
  readonly card: ChatCard<ContentOf<'localDataPlan'>>;
}

/** Notes or records that are to be changed or deleted. */
export function LocalDataPlanCard({ card }: LocalDataPlanCardProps) {
  const services = useContext(ServicesContext);
  const isDeletion = card.content.plan.operation === 'delete';
  return (
    <PlanConfirmCard
      card={card}
      isDeletion={isDeletion}
      onConfirm={() => confirmLocalDataPlan(services, card)}
    />
  );
}
