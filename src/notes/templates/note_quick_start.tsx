/*
 * Offers ways to begin a note. The entry component makes one handler that turns a chosen template
 * into fields for the page's `createNote`, and hands it to one of two layouts, depending on
 * whether the page has a single pane. Both layouts show the same templates and the same button for
 * a blank note; the wide one adds figures and a list of features. No part keeps state of its own:
 * they read the page, the note manager and the assistant's abilities.
 */
import AddRounded from '@mui/icons-material/AddRounded';
import DateRangeRounded from '@mui/icons-material/DateRangeRounded';
import EditNoteRounded from '@mui/icons-material/EditNoteRounded';
import EventNoteOutlined from '@mui/icons-material/EventNoteOutlined';
import LabelOutlined from '@mui/icons-material/LabelOutlined';
import LockOutlineRounded from '@mui/icons-material/LockOutlineRounded';
import NotesRounded from '@mui/icons-material/NotesRounded';
import PaletteOutlined from '@mui/icons-material/PaletteOutlined';
import SmartToyOutlined from '@mui/icons-material/SmartToyOutlined';
import TodayRounded from '@mui/icons-material/TodayRounded';
import Button from '@mui/material/Button';
import { useMemo } from 'react';
import { useAssistantAbilities } from '../../ui_common/assistant/use_assistant_abilities.tsx';
import { type Feature, FeatureTiles } from '../../ui_common/quick_start/features.tsx';
import { FirstStepsPage } from '../../ui_common/quick_start/first_steps_page.tsx';
import { OverviewFrame } from '../../ui_common/quick_start/overview_frame.tsx';
import { SectionTitle } from '../../ui_common/quick_start/section_title.tsx';
import { StatCards } from '../../ui_common/quick_start/stat_cards.tsx';
import { TemplateStrip } from '../../ui_common/quick_start/templates.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { NotesPageState } from '../page/notes_page.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { countNotesOfDay } from './count_notes_of_day.ts';
import { type NoteTemplate, noteTemplates } from './note_templates.tsx';
import { fieldsOfTemplate } from './template_text.ts';

interface NoteQuickStartProps {
  readonly page: NotesPageState;
}

const features: readonly Feature[] = [
  { title: '富文本编辑', text: '加粗、列表、颜色、分割线', icon: EditNoteRounded },
  { title: '绑定日期', text: '在日历中直接查看', icon: EventNoteOutlined },
  { title: '标签分类', text: '日记、工作、灵感一目了然', icon: LabelOutlined },
  { title: '私密加锁', text: '验证后才能查看', icon: LockOutlineRounded },
  { title: '颜色标注', text: '视觉区分不同类型', icon: PaletteOutlined },
];
const assistantFeature: Feature = { title: 'AI 润色', text: '一键优化文笔', icon: SmartToyOutlined };

/**
 * Offers templates where no note is to be seen: in place of the list on a phone that has no notes yet, and in the pane
 * of a wide window while no note is open.
 */
export function NoteQuickStart({ page }: NoteQuickStartProps) {
  // The day is read when a template is chosen, not when the page is drawn. On 7 March 2026 the
  // diary gives a note titled "每日日记 3月7日" that stands on that day, while the reading template
  // gives a note without a day.
  const create = (template: NoteTemplate) => page.createNote(fieldsOfTemplate(template, page.today));
  return page.props.isSinglePane ? (
    <FirstNote page={page} onChoose={create} />
  ) : (
    <NotesOverview page={page} onChoose={create} />
  );
}

interface PartProps extends NoteQuickStartProps {
  readonly onChoose: (template: NoteTemplate) => void;
}

function FirstNote({ page, onChoose }: PartProps) {
  return (
    <FirstStepsPage
      hint="选择一个场景，快速创建便签"
      action={<BlankNote page={page} />}
      templates={noteTemplates}
      onChoose={onChoose}
    />
  );
}

function NotesOverview({ page, onChoose }: PartProps) {
  const { notes } = useService(noteManagerKey);
  // As long as no abilities are there this is undefined, which counts as no model, so the
  // assistant's tile is left out.
  const hasModel = useAssistantAbilities()?.model;
  const { today, counts } = page;
  // Counted again only when the list or the day is another object; a change within the same array
  // would not show. A note both made and changed today counts once.
  const ofToday = useMemo(() => countNotesOfDay(notes, today), [notes, today]);
  const stats = [
    { label: '全部', count: counts.total, icon: NotesRounded },
    { label: '今日', count: ofToday, icon: TodayRounded, color: 0xff26a69a },
    { label: '最近', count: counts.ofView('last7Days'), icon: DateRangeRounded, color: 0xff5c6bc0 },
  ];
  return (
    <OverviewFrame header={<SectionTitle text="数据概览" />}>
      <StatCards stats={stats} />
      <SectionTitle text="快速新建" trailing={<BlankNote page={page} />} />
      <TemplateStrip templates={noteTemplates} onChoose={onChoose} />
      <SectionTitle text="功能速览" />
      <FeatureTiles features={hasModel ? [...features, assistantFeature] : features} />
    </OverviewFrame>
  );
}

function BlankNote({ page }: NoteQuickStartProps) {
  // The arrow function keeps the click event away from `createNote`, which would otherwise get it
  // in the place of a template's fields.
  return (
    <Button size="small" variant="outlined" startIcon={<AddRounded />} onClick={() => page.createNote()}>
      空白便签
    </Button>
  );
}
