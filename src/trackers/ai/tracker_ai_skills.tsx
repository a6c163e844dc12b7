/*
 * Holds the fixed list of skills that can be offered for a tracker, each with its texts, icon and
 * colour. Two optional flags state what a skill depends on; the list does no filtering, so whoever
 * offers the skills has to apply them.
 */
import FlagRounded from '@mui/icons-material/FlagRounded';
import NextPlanRounded from '@mui/icons-material/NextPlanRounded';
import SummarizeRounded from '@mui/icons-material/SummarizeRounded';
import TipsAndUpdatesRounded from '@mui/icons-material/TipsAndUpdatesRounded';
import TrendingUpRounded from '@mui/icons-material/TrendingUpRounded';
import type { OfferedSkill } from '../../ui_common/assistant/choose_skill.tsx';
import type { TrackerAiSkill } from './tracker_ai_skill.ts';

export interface TrackerAiSkillInfo extends OfferedSkill {
  /**
   * Ties the entry to the union, so a misspelt skill does not compile.
   */
  readonly skill: TrackerAiSkill;
  /** Only a language model can do it: no rule knows what to advise. */
  readonly needsModel?: true;
  /** Only offered where the records have values. */
  readonly needsNumbers?: true;
}

/**
 * The type does not force completeness: a skill added to TrackerAiSkill needs an entry here by
 * hand.
 */
export const trackerAiSkills: readonly TrackerAiSkillInfo[] = [
  {
    skill: 'summarize',
    label: '数据总结',
    description: '全面分析追踪规律与趋势',
    icon: SummarizeRounded,
    color: '#2196f3',
  },
  {
    skill: 'habitSuggest',
    label: '习惯建议',
    description: '根据频率给出坚持策略',
    icon: TipsAndUpdatesRounded,
    color: '#4caf50',
    needsModel: true,
  },
  {
    skill: 'nextPredict',
    label: '下次预测',
    description: '预测下次最佳时机并可创建提醒',
    icon: NextPlanRounded,
    color: '#673ab7',
  },
  {
    skill: 'trendAnalyze',
    label: '趋势分析',
    description: '分析数值变化趋势与解读',
    icon: TrendingUpRounded,
    color: '#ff9800',
    needsNumbers: true,
  },
  {
    skill: 'goalAdvisor',
    label: '目标建议',
    description: '制定可执行的短期追踪目标',
    icon: FlagRounded,
    color: '#f44336',
    needsModel: true,
  },
];
