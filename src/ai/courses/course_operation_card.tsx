/*
 * Shows a planned change as a card to confirm, and on confirmation hands the card and the app's
 * services to confirmCoursePlan.
 */
import { useContext } from 'react';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import type { ChatCard } from '../conversation/chat_card.ts';
import { PlanConfirmCard } from '../records/plan_confirm_card.tsx';
import { confirmCoursePlan } from './confirm_course_plan.ts';
import type { CourseCard } from './course_cards.ts';

interface CourseOperationCardProps {
  readonly card: ChatCard<CourseCard>;
}

/** Terms, courses or lessons that are to be changed. */
export function CourseOperationCard({ card }: CourseOperationCardProps) {
  const services = useContext(ServicesContext);
  // The `$` matters: delete_course_exception brings a lesson back to its usual plan, so it is not
  // marked as a deletion.
  const isDeletion = /^delete_(?:timetable|course)$/.test(card.content.plan.operation);
  return (
    <PlanConfirmCard
      card={card}
      isDeletion={isDeletion}
      onConfirm={() => confirmCoursePlan(services, card)}
    />
  );
}
