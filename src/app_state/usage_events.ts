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
