import type { SvgIconComponent } from '@mui/icons-material';
import AddRounded from '@mui/icons-material/AddRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import TableChartOutlined from '@mui/icons-material/TableChartOutlined';
import { EmptyState } from '../../ui_common/cards/empty_state.tsx';
import styles from './course_empty_state.module.css';

interface CourseEmptyStateProps {
  /** The ways to a first term. Without them it only says that there is none. */
  readonly actions?: { readonly createTerm: () => void; readonly importFile: () => void } | undefined;
}

/** In place of the timetable while there is no term. */
export function CourseEmptyState({ actions }: CourseEmptyStateProps) {
  if (!actions) {
    return <EmptyState icon={SchoolOutlined} text="还没有课程表" hint="课程表里的课会显示在这里和日历中。" />;
  }
  return (
    <div className={styles.page}>
      <div className={styles.column}>
        <span className={styles.school}>
          <SchoolOutlined fontSize="inherit" />
        </span>
        <h2 className={styles.title}>开始你的第一张课程表</h2>
        <p className={styles.text}>可以手动创建，也可以导入文件。</p>
        <ActionCard
          icon={AddRounded}
          title="手动创建学期"
          subtitle="设置学期和节次，再添加课程"
          isEmphasised
          onClick={actions.createTerm}
        />
        <ActionCard
          icon={TableChartOutlined}
          title="从文件导入"
          subtitle="导入由Corvel日历导出的 Excel 或 CSV 文件"
          onClick={actions.importFile}
        />
      </div>
    </div>
  );
}

interface ActionCardProps {
  readonly icon: SvgIconComponent;
  readonly title: string;
  readonly subtitle: string;
  readonly isEmphasised?: boolean;
  readonly onClick: () => void;
}

function ActionCard({ icon: Icon, title, subtitle, isEmphasised = false, onClick }: ActionCardProps) {
  return (
    <button
      type="button"
      className={`${styles.card} ${isEmphasised ? styles.emphasised : ''}`}
      onClick={onClick}
    >
      <span className={styles.icon}>
        <Icon />
      </span>
      <span className={styles.texts}>
        <strong>{title}</strong>
        <span>{subtitle}</span>
      </span>
      <ChevronRightRounded />
    </button>
  );
}
