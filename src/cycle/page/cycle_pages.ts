import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';

/** The page 生理周期, opened on a day; null for today. */
export const cyclePageKey = new PageKey<DateTime | null>('cycle');
/** The page 记录与统计. */
export const cycleStatisticsPageKey = new PageKey('cycle_statistics');
/** The page 周期设置. */
export const cycleSettingsPageKey = new PageKey('cycle_settings');

export function openCycleTrackingPage(services: Services, day: DateTime | null = null): void {
  services.get(pageOpenerKey).open(cyclePageKey, day);
}
