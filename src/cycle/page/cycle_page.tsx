/*
 * Draws the cycle page: a header with buttons to the statistics and settings pages, and below it
 * the scrolling sections inside LoadedCycles. One CyclePageState holds the chosen day and month
 * and is handed to every card. The cards read its getters and call its methods, so a day chosen in
 * the month also changes the record panel and the note card. Changes in the stored records reach
 * the screen through the same state, which listens to them while the page is attached.
 */
import ListAltOutlined from '@mui/icons-material/ListAltOutlined';
import TuneRounded from '@mui/icons-material/TuneRounded';
import { useContext } from 'react';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { TabHeader } from '../../ui_common/pages/tab_header.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './cycle_page.module.css';
import { CyclePageState } from './cycle_page.ts';
import { cycleSettingsPageKey, cycleStatisticsPageKey } from './cycle_pages.ts';
import { CycleDayRecordCard } from './day/cycle_day_record_card.tsx';
import { CycleRecordPanel } from './day/cycle_record_panel.tsx';
import { OpenEndCard } from './day/open_end_card.tsx';
import { LoadedCycles } from './loaded_cycles.tsx';
import { CycleColors } from './look/cycle_colors.tsx';
import { CycleMonth } from './month/cycle_month.tsx';
import { GuestRecordsCard } from './sync/guest_records_card.tsx';
import { SyncProblemCard } from './sync/sync_problem_card.tsx';

interface CyclePageProps {
  /** The day that is chosen at first; null for today. */
  readonly input?: DateTime | null;
  /** Whether the page is a tab of the home page. */
  readonly embedded?: boolean;
}

/** The page 生理周期. */
export function CyclePage({ input: initialDate = null, embedded = false }: CyclePageProps) {
  // The services come from the context, so the same page runs in the app and around sample data.
  const services = useContext(ServicesContext);
  const pages = services.get(pageOpenerKey);
  // The chosen day lives in this state, not in the props; `initialDate` only says where it begins,
  // and null begins at today.
  const page = useViewState(CyclePageState, { services, initialDate });
  // Both headers are used with the same title and buttons, so only the component is swapped.
  const Header = embedded ? TabHeader : PageHeader;
  return (
    <CycleColors className={styles.page}>
      <Header title="生理周期">
        <CvAppBarActionButton
          icon={<ListAltOutlined />}
          tooltip="记录与统计"
          size={44}
          onClick={() => pages.open(cycleStatisticsPageKey)}
        />
        <CvAppBarActionButton
          icon={<TuneRounded />}
          tooltip="周期设置"
          size={44}
          onClick={() => pages.open(cycleSettingsPageKey)}
        />
      </Header>
      <LoadedCycles>
        <div className={styles.scroll}>
          <Sections page={page} />
        </div>
      </LoadedCycles>
    </CycleColors>
  );
}

function Sections({ page }: { readonly page: CyclePageState }) {
  // Both are worked out anew on each drawing and may be null, in which case their card is left
  // out. A stored record without content also counts as null.
  const { endQuestion, dayRecord } = page;
  return (
    <div className={styles.sections}>
      <SyncProblemCard page={page} />
      <GuestRecordsCard page={page} />
      {endQuestion && <OpenEndCard page={page} question={endQuestion} />}
      <CycleMonth page={page} />
      <CycleRecordPanel page={page} />
      {dayRecord && <CycleDayRecordCard page={page} record={dayRecord} />}
      <p className={styles.disclaimer}>预计仅供日程安排参考，不能用于避孕或诊断。</p>
    </div>
  );
}
