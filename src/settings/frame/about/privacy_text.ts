import privacy from '../../../../assets/texts/privacy.md?raw';
import phoneBeginning from '../../../../assets/texts/privacy_on_phones.md?raw';
import reports from '../../../../assets/texts/usage_reports.md?raw';
import { privacyTellsOfReports, type ReportingDevice } from '../../../app_state/usage_reports.ts';
import type { Device } from '../../../platform/device.ts';

/** The heading from which on the text is the same on all devices. */
const sharedPart = '## 什么时候会离开本机';

/** The privacy policy for this device. Where use is counted, another answer stands below the first heading. */
export function privacyText(device: ReportingDevice & Pick<Device, 'abilities'>): string {
  const shared = privacy.slice(privacy.indexOf(sharedPart));
  const text = device.abilities.keepsData ? privacy : `${phoneBeginning}\n${shared}`;
  return privacyTellsOfReports(device) ? text.replace(/^不收集。.*/m, reports.trim()) : text;
}
