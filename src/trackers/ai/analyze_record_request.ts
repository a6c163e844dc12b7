import { AiServiceClient } from '../../ai_client/ai_service_client.ts';
import { describeTodayForAi } from '../../ai_client/describe_today.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { RecordCategory } from '../data/record_category.ts';
import type { AnalysisStatsPayload } from './analysis_stats_payload.ts';
import type { TrackerAiSkill } from './tracker_ai_skill.ts';

const actionNames: Readonly<Record<TrackerAiSkill, string>> = {
  summarize: 'summarize',
  habitSuggest: 'habit_suggest',
  nextPredict: 'next_predict',
  trendAnalyze: 'trend_analyze',
  goalAdvisor: 'goal_advisor',
};

/** Asks the assistant about a tracker. The answer comes bit by bit. */
export function buildAnalyzeRecordRequest(
  services: Services,
  { name, isCheckIn }: RecordCategory,
  statsPayload: AnalysisStatsPayload,
  signal: AbortSignal,
): AsyncIterable<string> {
  const { analysisType, schemaVersion, summary } = statsPayload;
  const body = {
    localTime: describeTodayForAi(services.get(deviceKey).clock.now),
    action: actionNames[analysisType],
    recordName: name,
    isCheckIn,
    hasNumeric: summary.hasNumeric,
    statsPayload,
    statsVersion: schemaVersion,
    unit: summary.unit,
  };
  return AiServiceClient.of(services).stream('analyze-record', body, signal);
}
