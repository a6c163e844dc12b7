import type { Services } from '../../app_state/services.ts';
import { trackFeatureUsage, usageEventsKey } from '../../app_state/usage_events.ts';

const shared = { feature_schema: 'features_v1', feature: 'course', trigger: 'user' };

/** Counts that something of the timetable was looked at. */
export function trackCourseView(services: Services, action: 'detail' | 'navigate'): void {
  trackFeatureUsage(services.get(usageEventsKey), 'course', action);
}

/** Counts that courses were changed, exported or imported. */
export function trackCourseAction(
  services: Services,
  action: string,
  { format = 'none', scope = 'none' }: { readonly format?: string; readonly scope?: string } = {},
): void {
  services
    .get(usageEventsKey)
    .record('course_action', { ...shared, action, result: 'success', format, scope });
}
