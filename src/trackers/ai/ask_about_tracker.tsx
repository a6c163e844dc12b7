import { assistantEntryKey } from '../../app_state/assistant_entry.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { chooseSkill } from '../../ui_common/assistant/choose_skill.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import type { RecordCategory } from '../data/record_category.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { AiRecordInsightSheet } from './ai_record_insight_sheet.tsx';
import { buildAnalysisStatsPayload } from './analysis_stats_payload.ts';
import { buildAnalyzeRecordRequest } from './analyze_record_request.ts';
import { numericGroupsOf } from './numeric_groups.ts';
import { predictedNextRecordDate } from './predicted_next_record_date.ts';
import { type TrackerAiSkillInfo, trackerAiSkills } from './tracker_ai_skills.tsx';

/**
 * A tracker that the assistant is asked about. The user has opened it, so its records may be sent, also those of a
 * locked one.
 */
export interface AskedTracker {
  readonly item: RecordCategory;
  /** All its records, the newest first. */
  readonly records: readonly TrackerRecord[];
  /** Whether its page was closed meanwhile. */
  readonly isGone: boolean;
}

export async function askAboutTracker(
  services: Services,
  tracker: AskedTracker,
  anchor: Anchor,
): Promise<void> {
  const chosen = await chooseSkill(services, offeredSkills(services, tracker), anchor);
  if (chosen && !tracker.isGone) await runTrackerAiSkill(services, tracker, chosen);
}

export function offeredSkills(
  services: Services,
  { records }: Pick<AskedTracker, 'records'>,
): readonly TrackerAiSkillInfo[] {
  const { model } = services.get(assistantEntryKey).abilities.value;
  const hasNumbers = numericGroupsOf(records).length > 0;
  return trackerAiSkills.filter(
    ({ needsModel, needsNumbers }) => (model || !needsModel) && (hasNumbers || !needsNumbers),
  );
}

/**
 * Shows the answer of a skill. Resolves when the sheet is closed, in whatever way: then nobody waits for the answer any
 * more.
 */
export async function runTrackerAiSkill(
  services: Services,
  { item, records }: Pick<AskedTracker, 'item' | 'records'>,
  info: TrackerAiSkillInfo,
): Promise<void> {
  const [newest, ...older] = records.filter(({ hasDay }) => hasDay);
  if (!newest) {
    services.get(toastCenterKey).showToast('还没有追踪记录，先记录一些数据再使用Corvi助手');
    return;
  }
  const { today } = services.get(deviceKey).clock;
  const payload = buildAnalysisStatsPayload([newest, ...older], info.skill, today);
  const closed = new AbortController();
  const props = {
    services,
    info,
    itemName: item.name,
    answer: buildAnalyzeRecordRequest(services, item, payload, closed.signal),
    predictedDate:
      older.length > 0 ? predictedNextRecordDate(newest, payload.summary.avgFrequencyDays) : null,
  };
  await services
    .get(presenterKey)
    .showAdaptiveFormSheet(
      info.label,
      close => <AiRecordInsightSheet {...props} onClose={() => close(null)} />,
      { maxWidth: 560, isTitleHidden: true, growsDownwards: true },
    );
  closed.abort();
}
