import type { Services } from '../../app_state/services.ts';
import { FormatError } from '../../base/text/format_error.ts';
import type { CourseEntity } from '../../courses/data/course_entity.ts';
import { courseManagerKey } from '../../courses/data/course_manager.ts';
import type { ChatCard } from '../conversation/chat_card.ts';
import { cutText } from '../conversation/recent_turns.ts';
import { confirmPlan } from '../records/confirm_plan.ts';
import type { CourseCard } from './course_cards.ts';
import { courseMemory } from './course_data.ts';

/** A text by which to see whether the timetable has changed. That the cloud has it by now is no change. */
export function timetableText(entities: readonly CourseEntity[]): string {
  return JSON.stringify(entities.map(entity => JSON.stringify(entity.toJson())).sort());
}

export function confirmCoursePlan(services: Services, card: ChatCard<CourseCard>): Promise<void> {
  const { timetable, result, write } = card.content.plan;
  return confirmPlan(card, async () => {
    await services.get(courseManagerKey).change(edit => {
      if (timetableText(edit.all) !== timetable) {
        throw new FormatError('课表在预览后发生了变化，请重新生成操作预览。');
      }
      write(edit);
    });
    card.memory.addToolResult({
      title: '课程操作完成',
      sourceAction: 'manage_course',
      preview: cutText(card.content.preview, 220),
      ...courseMemory(result),
    });
  });
}
