/** What the assistant can make of the records of a tracker. */
export type TrackerAiSkill = 'summarize' | 'habitSuggest' | 'nextPredict' | 'trendAnalyze' | 'goalAdvisor';
