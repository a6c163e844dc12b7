export interface Skill {
  /** Whether the answer comes in pieces. */
  readonly isStreamed?: true;
  /** Whether the answers of its rules are right, so that no model is asked. */
  readonly hasExactRules?: true;
  /** The answer without a model where the rules understand nothing: the app then asks the user. */
  readonly unclear?: object;
}

export type SkillName = keyof typeof skills;

export const skills = {
  intention: {},
  chat: { isStreamed: true },
  'calculate-date': { hasExactRules: true },
  'days-between': { hasExactRules: true },
  'solar-to-lunar': { hasExactRules: true },
  'lunar-to-solar': { hasExactRules: true },
  'list-special-workdays': { hasExactRules: true },
  'count-workdays': { hasExactRules: true },
  'parse-holiday-date-params': { hasExactRules: true },
  'parse-leave-params': { hasExactRules: true },
  'parse-almanac-query': { hasExactRules: true },
  'parse-auspicious-day-query': { hasExactRules: true },
  'parse-weather-query': { hasExactRules: true },
  'query-weather': { isStreamed: true, hasExactRules: true },
  'suggest-todo': { isStreamed: true },
  'query-special-events': { isStreamed: true, hasExactRules: true },
  'extract-schedule': { isStreamed: true },
  'select-events': { unclear: { ids: [] } },
  'update-params': { unclear: {} },
  'extract-reminder-params': { unclear: {} },
  'extract-todos': {},
  'check-weather-condition': { hasExactRules: true },
  'extract-special-event': { unclear: [] },
  'extract-note': { unclear: {} },
  'extract-record': { unclear: { records: [] } },
  'query-schedule': { isStreamed: true },
  'conflict-schedule': { isStreamed: true },
  'generate-checklist': { isStreamed: true },
  'summarize-schedule': { isStreamed: true },
  'plan-schedule': { isStreamed: true },
  'process-text': { isStreamed: true },
  'analyze-record': { isStreamed: true },
  'local-data-operation': {},
  'parse-course-operation': {},
  'recognize-course': { hasExactRules: true },
} satisfies Record<string, Skill>;
