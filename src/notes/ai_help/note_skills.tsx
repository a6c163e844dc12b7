import AutoFixHighRounded from '@mui/icons-material/AutoFixHighRounded';
import ChecklistRounded from '@mui/icons-material/ChecklistRounded';
import FormatPaintRounded from '@mui/icons-material/FormatPaintRounded';
import OpenInFullRounded from '@mui/icons-material/OpenInFullRounded';
import SubjectRounded from '@mui/icons-material/SubjectRounded';
import TipsAndUpdatesRounded from '@mui/icons-material/TipsAndUpdatesRounded';
import type { OfferedSkill } from '../../ui_common/assistant/choose_skill.tsx';

/**
 * The result panel spreads a whole skill into its header, so a field added here is passed on there
 * too.
 */
export interface NoteSkill extends OfferedSkill {
  /** Name of the skill at the service. */
  readonly action: string;
  /** Title above the answer. */
  readonly title: string;
}

/** Skills that need a language model. */
export const rewritingSkills: readonly NoteSkill[] = [
  {
    action: 'polish',
    title: '润色便签',
    label: '润色',
    description: '让表达更顺一点，保留原意',
    icon: AutoFixHighRounded,
    color: '#2196f3',
  },
  {
    action: 'expand',
    title: '扩写便签',
    label: '扩写',
    description: '补齐上下文，让内容更完整',
    icon: OpenInFullRounded,
    color: '#673ab7',
  },
  {
    action: 'format',
    title: '美化排版',
    label: '美化排版',
    description: '自动排版加粗、分段、列表，让便签更清晰',
    icon: FormatPaintRounded,
    color: '#3f51b5',
  },
  {
    action: 'suggest',
    title: '给点建议',
    label: '建议',
    description: '看看还能怎么写得更清楚',
    icon: TipsAndUpdatesRounded,
    color: '#ff9800',
  },
  {
    action: 'summarize',
    title: '总结内容',
    label: '总结',
    description: '提炼重点，适合快速回看',
    icon: SubjectRounded,
    color: '#009688',
  },
];

/**
 * runNoteSkill recognizes this very object, not its action. A copy of it would be treated as a
 * rewriting skill. The action is not sent either, as findTodos has a request of its own.
 */
export const todoSkill: NoteSkill = {
  action: 'extract_todos',
  title: '提取待办',
  label: '提取待办',
  description: '把可执行事项拎出来',
  icon: ChecklistRounded,
  color: '#4caf50',
};
