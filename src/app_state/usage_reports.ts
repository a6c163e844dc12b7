import type { Device } from '../platform/device.ts';
import type { PreferenceChanges } from '../platform/preferences.ts';

export type ReportingDevice = Pick<Device, 'servers' | 'preferences'>;

const acceptedKey = 'usageReportsAccepted';

/** Whether what is used is counted: only where somebody asks for it, and the user has accepted the text that says so. */
export function countsUsage({ servers, preferences }: ReportingDevice): boolean {
  return servers.reportToken !== undefined && preferences.getBool(acceptedKey) === true;
}

/** Which privacy text the user reads: first the one that there is to accept, later the one that was accepted. */
export function privacyTellsOfReports(device: ReportingDevice): boolean {
  const isAccepted = device.preferences.getBool('policiesAccepted') === true;
  return isAccepted ? countsUsage(device) : device.servers.reportToken !== undefined;
}

/** What is remembered of a user who accepts the texts. */
export function acceptedPolicies(device: ReportingDevice): PreferenceChanges {
  return { policiesAccepted: true, ...(privacyTellsOfReports(device) && { [acceptedKey]: true }) };
}
