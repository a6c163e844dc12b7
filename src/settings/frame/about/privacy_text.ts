import privacy from '../../../../assets/texts/privacy.md?raw';
import reports from '../../../../assets/texts/usage_reports.md?raw';

/** Where use is counted, another answer stands below the first heading. */
export function privacyText(tellsOfReports: boolean): string {
  return tellsOfReports ? privacy.replace(/^不收集。.*/m, reports.trim()) : privacy;
}
