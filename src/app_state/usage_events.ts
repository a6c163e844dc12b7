import { ServiceKey } from './services.ts';

export type UsageParameters = Readonly<Record<string, string | number | boolean>>;

/** Counts what is used. Never fails, never waits, never carries a text of the user's. */
export interface UsageEvents {
  record(name: string, parameters?: UsageParameters): void;
}

export const noUsageEvents: UsageEvents = { record() {} };

export const usageEventsKey = new ServiceKey<UsageEvents>('usageEvents');

export function reportFeatureAction(
  usage: UsageEvents,
  feature: string,
  action: string,
  variant?: string,
): void {
  usage.record('vornix_feature_action', { feature, action, ...(variant !== undefined && { variant }) });
}

/** The places in the app that are counted by name. */
const knownFeatures = [
  ...['overview', 'calendar', 'schedule', 'todo', 'course', 'note', 'record', 'birthday', 'anniversary'],
  ...['countdown', 'arrange', 'weather', 'date_calc', 'almanac', 'world_clock', 'tomato', 'settings', 'ai'],
  ...['share', 'upcoming', 'tools'],
];

export function trackFeatureUsage(
  usage: UsageEvents,
  feature: string,
  action = 'open',
  trigger: 'user' | 'navigation' | 'foreground' = 'user',
): void {
  if (!knownFeatures.includes(feature)) return;
  usage.record('feature_view', { feature_schema: 'features_v1', feature, action, trigger });
}
