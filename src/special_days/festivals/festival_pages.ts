import { PageKey } from '../../app_state/page_opener.ts';

/** The sections 节日, 节气 and 节假日, in the order of their tabs. */
export const holidaySections = ['festivals', 'solarTerms', 'daysOff'] as const;
export type HolidaySection = (typeof holidaySections)[number];

/** The page with all sections, opened with the one to show first. */
export const holidayOverviewPageKey = new PageKey<HolidaySection>('festivals');
