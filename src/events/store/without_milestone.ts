/*
 * Removes from an anniversary's settings the milestone nodes whose day number equals that of the
 * given milestone item, and returns a changed copy.
 */
import type { CalendarEvent } from '../model/calendar_event.ts';
import { AnniversaryMilestones } from '../special_days/anniversary_milestones.ts';

/** The anniversary without one of its milestone items. */
export function withoutMilestone(anniversary: CalendarEvent, milestone: CalendarEvent): CalendarEvent {
  const { specialData } = anniversary;
  const milestones = AnniversaryMilestones.fromItem(anniversary);
  const nodes = milestones.nodes.filter(({ days }) => days !== milestone.milestoneDays);
  // When the last node goes, milestones are switched off as well.
  const settings = milestones.copyWith({ nodes, enabled: nodes.length > 0 });
  return anniversary.copyWith({
    specialData: specialData?.copyWith({ anniversary: { ...specialData.anniversary, ...settings.toJson() } }),
  });
}
