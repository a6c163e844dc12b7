import DateRangeRounded from '@mui/icons-material/DateRangeRounded';
import DeleteOutlineRounded from '@mui/icons-material/DeleteOutlineRounded';
import ErrorOutlineRounded from '@mui/icons-material/ErrorOutlineRounded';
import EventAvailableRounded from '@mui/icons-material/EventAvailableRounded';
import LibraryAddCheckOutlined from '@mui/icons-material/LibraryAddCheckOutlined';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import ShieldOutlined from '@mui/icons-material/ShieldOutlined';
import VisibilityOffOutlined from '@mui/icons-material/VisibilityOffOutlined';
import Button from '@mui/material/Button';
import CircularProgress from '@mui/material/CircularProgress';
import LinearProgress from '@mui/material/LinearProgress';
import { type ReactNode, useContext } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { dottedDateText, dottedDayText } from '../../calendar_core/days/date_texts.ts';
import { pickDateRange } from '../../month_grid/pickers/pick_date_range.tsx';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { SaveButton } from '../../ui_common/dialogs/save_button.tsx';
import { LazyRows } from '../../ui_common/lists/lazy_rows.tsx';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { PillChip } from '../../ui_common/rows/pill_chip.tsx';
import { ScrollEdgeRow } from '../../ui_common/segments/scroll_edge_row.tsx';
import { SlidingSegmentedTabs } from '../../ui_common/segments/sliding_segmented_tabs.tsx';
import { TabPages } from '../../ui_common/segments/tab_pages.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { auditRangePresets } from './audit_range.ts';
import { ConflictCard } from './conflict_card.tsx';
import { DuplicateCard } from './duplicate_card.tsx';
import { confirmDuplicateDeletion } from './duplicate_delete_confirmation.tsx';
import { ScheduleAuditState } from './schedule_audit.ts';
import styles from './schedule_audit_page.module.css';

interface AuditProps {
  readonly audit: ScheduleAuditState;
}

/** 日程检查: what was entered twice, and what takes place at the same time. */
export function ScheduleAuditPage() {
  const services = useContext(ServicesContext);
  const audit = useViewState(ScheduleAuditState, { services });
  const isPhone = usePhoneLayout();
  return (
    <div className={styles.page}>
      {isPhone ? (
        <>
          <PageHeader title="日程检查">
            <CvAppBarActionButton
              icon={<RefreshRounded />}
              tooltip="重新检查"
              onClick={() => audit.recheck()}
            />
          </PageHeader>
          <PrivacyNote text="仅在本机分析 · 全部已启用日历的已同步数据" />
          <ScrollEdgeRow>
            <RangeChips audit={audit} />
          </ScrollEdgeRow>
        </>
      ) : (
        <>
          <PageHeader title={<WideTitle />}>
            <Button startIcon={<RefreshRounded />} onClick={() => audit.recheck()}>
              重新检查
            </Button>
          </PageHeader>
          <div className={styles.range}>
            <h2>检查范围</h2>
            {dottedDateText(audit.range.start)} — {dottedDateText(audit.range.end)}
            <PrivacyNote text="仅在本机分析已同步数据" />
          </div>
          <RangeChips audit={audit} />
        </>
      )}
      <AuditTabs audit={audit} />
      <div className={styles.progress}>{audit.isAnalyzing && <LinearProgress aria-label="正在分析" />}</div>
      <Results audit={audit} />
      <SelectionBar audit={audit} />
    </div>
  );
}

function WideTitle() {
  return (
    <div className={styles.title}>
      <h1>日程检查</h1>
      <p>查找重复安排与时间冲突</p>
    </div>
  );
}

function PrivacyNote({ text }: { readonly text: string }) {
  return (
    <p className={styles.note}>
      <ShieldOutlined />
      {text}
    </p>
  );
}

function RangeChips({ audit }: AuditProps) {
  const presenter = useService(presenterKey);
  const { preset, range } = audit;
  const isCustom = preset === 'custom';

  async function pickRange() {
    const picked = await pickDateRange(presenter, {
      title: '选择检查范围（最多一年）',
      initialRange: range,
      firstDay: DateTime.wall(1900),
      lastDay: DateTime.wall(2100, 12, 31),
    });
    if (picked && !audit.isGone) audit.selectCustomRange(picked);
  }

  return (
    <fieldset className={styles.chips} aria-label="检查范围">
      {auditRangePresets.map(({ id, label }) => (
        <PillChip key={id} label={label} selected={id === preset} onClick={() => audit.selectPreset(id)} />
      ))}
      <PillChip
        label={isCustom ? `${dottedDayText(range.start)}–${dottedDayText(range.end)}` : '自定义'}
        icon={<DateRangeRounded />}
        selected={isCustom}
        onClick={pickRange}
      />
    </fieldset>
  );
}

function AuditTabs({ audit }: AuditProps) {
  const { duplicateGroups, visibleConflicts, result } = audit;
  return (
    <div className={styles.tabs}>
      <SlidingSegmentedTabs
        label="检查结果"
        controller={audit.tabs}
        tabs={[
          { label: `疑似重复 ${duplicateGroups.length}` },
          { label: `时间冲突 ${visibleConflicts.length}` },
        ]}
      />
      <p role="status" className={styles.status}>
        {result ? `已分析 ${result.analyzedCount} 个日程实例` : audit.isAnalyzing && '正在分析…'}
      </p>
    </div>
  );
}

function Results({ audit }: AuditProps) {
  if (audit.errorText) {
    return (
      <EmptyState
        icon={ErrorOutlineRounded}
        text={audit.errorText}
        hint="没有修改任何日程，可以重新检查。"
        action={{ label: '重新检查', run: () => audit.recheck() }}
      />
    );
  }
  if (!audit.result) return <CircularProgress className={styles.waiting ?? ''} aria-label="正在分析" />;
  const pages = [
    { label: '疑似重复', content: <Duplicates audit={audit} /> },
    { label: '时间冲突', content: <Conflicts audit={audit} /> },
  ];
  return <TabPages controller={audit.tabs} pages={pages} />;
}

function Duplicates({ audit }: AuditProps) {
  const { duplicateGroups: groups } = audit;
  if (groups.length === 0) {
    return (
      <EmptyState
        icon={LibraryAddCheckOutlined}
        text="没有发现重复日程"
        hint="当前范围内的已启用日历没有疑似重复项。"
      />
    );
  }
  const count = groups.flatMap(({ occurrences }) => occurrences.flat()).length;
  return (
    <GroupList
      heading={`发现 ${groups.length} 组疑似重复，共 ${count} 条日程`}
      groups={groups}
      draw={group => <DuplicateCard key={group.key} audit={audit} group={group} />}
    />
  );
}

function Conflicts({ audit }: AuditProps) {
  const { visibleConflicts: groups } = audit;
  if (audit.result?.conflictGroups.length === 0) {
    return (
      <EmptyState
        icon={EventAvailableRounded}
        text="没有发现时间冲突"
        hint="首尾相接和全天日程不会被计为时间冲突。"
      />
    );
  }
  if (groups.length === 0) {
    return (
      <EmptyState
        icon={VisibilityOffOutlined}
        text="本次检查已忽略所有冲突"
        hint="可以恢复显示，重新逐项确认。"
        action={{ label: '恢复显示', run: () => audit.restoreConflicts() }}
      />
    );
  }
  return (
    <GroupList
      heading={`发现 ${groups.length} 组时间冲突`}
      groups={groups}
      draw={group => <ConflictCard key={group.key} audit={audit} group={group} />}
    />
  );
}

interface GroupListProps<Group> {
  readonly heading: string;
  readonly groups: readonly Group[];
  /** Draws the card of a group, as an `li`. */
  readonly draw: (group: Group) => ReactNode;
}

function GroupList<Group>({ heading, groups, draw }: GroupListProps<Group>) {
  return (
    <section className={styles.results}>
      <h2>{heading}</h2>
      <LazyRows
        rows={groups}
        draw={draw}
        rowHeight={200}
        drawnAtOnce={2}
        blockSize={2}
        className={styles.cards}
      />
    </section>
  );
}

function SelectionBar({ audit }: AuditProps) {
  const presenter = useService(presenterKey);
  const tab = useNotifier(audit.tabs.index);
  if (tab !== 0 || audit.duplicateGroups.length === 0) return null;
  const { length } = audit.selectedInstances;
  return (
    <footer className={styles.selection}>
      <p>{length > 0 ? `已选择 ${length} 条` : '请选择要删除的重复项'}</p>
      <SaveButton
        color="error"
        saving={audit.isDeleting}
        disabled={length === 0}
        startIcon={
          audit.isDeleting ? <CircularProgress size={16} color="inherit" /> : <DeleteOutlineRounded />
        }
        onClick={() =>
          audit.deleteSelectedDuplicates(deletion => confirmDuplicateDeletion(presenter, deletion))
        }
      >
        删除选中项
      </SaveButton>
    </footer>
  );
}
