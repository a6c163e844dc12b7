/**
 * Lists the skills of the assistant and marks those whose answer is streamed and those that are
 * settled by rules without a model.
 */
interface Skill {
  /** The answer comes in pieces. */
  readonly isStreamed?: true;
  /** What its rules answer is right, so that no model is asked. */
  readonly hasExactRules?: true;
}

export type SkillName = keyof typeof skills;

/**
 * satisfies checks each entry but keeps the exact keys, from which SkillName is made; a plain type
 * annotation would widen it to string. A mark that does not apply is absent, never false.
 */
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
} satisfies Record<string, Skill>;
