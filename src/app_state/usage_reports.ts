import type { Device } from '../platform/device.ts';
import type { PreferenceChanges } from '../platform/preferences.ts';

export type ReportingDevice = Pick<Device, 'servers' | 'preferences'>;

const acceptedKey = 'usageReportsAccepted';

/**
 * Whether usage is counted: only where there is a server for the reports, and the user has accepted the text that says
 * so.
 */
export function countsUsage({ servers, preferences }: ReportingDevice): boolean {
  return servers.reportToken !== undefined && preferences.getBool(acceptedKey) === true;
}

/**
 * Whether the privacy text to show speaks of these reports. Before the user has accepted one it is the current text,
 * later the accepted one.
 */
export function privacyTellsOfReports(device: ReportingDevice): boolean {
  const isAccepted = device.preferences.getBool('policiesAccepted') === true;
  return isAccepted ? countsUsage(device) : device.servers.reportToken !== undefined;
}

/** The preferences to store when a user accepts the texts. */
export function acceptedPolicies(device: ReportingDevice): PreferenceChanges {
  return { policiesAccepted: true, ...(privacyTellsOfReports(device) && { [acceptedKey]: true }) };
}
