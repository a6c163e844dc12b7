/*
 * Draws one opened tracker: a header with title, tag and actions above the view of its records.
 * The header, the marks and the records hang on one detail state, built from the services and the
 * input of the page. What the header holds depends on the layout: a wide one gets its own buttons
 * for a new record and for star and lock, while on a phone the menu button is told to offer star
 * and lock instead.
 */
import AddCircleOutlineRounded from '@mui/icons-material/AddCircleOutlineRounded';
import InsightsRounded from '@mui/icons-material/InsightsRounded';
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { usePhoneLayout } from '../../ui_common/look/use_phone_layout.tsx';
import { usePageFrame } from '../../ui_common/pages/page_frame.tsx';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { OpenedTracker } from '../list/tracker_page_key.ts';
import { addRecord } from './add_record.tsx';
import { DetailMenuButton } from './detail_menu_button.tsx';
import { RecordsView } from './records_view.tsx';
import { trackerChartsPageKey } from './tracker_charts.tsx';
import styles from './tracker_detail.module.css';
import { TrackerDetailState } from './tracker_detail.ts';
import { StarAndLock, TagButton } from './tracker_marks.tsx';
import { TrackerTitle } from './tracker_title.tsx';

/** An opened tracker in a page of its own. */
export function TrackerDetailPage({ input }: { readonly input: OpenedTracker }) {
  const services = useContext(ServicesContext);
  const isPhone = usePhoneLayout();
  const { close } = usePageFrame();
  // The close of the page frame goes in after the input is spread, so it is the one that counts.
  // With it the state can end the page itself.
  const detail = useViewState(TrackerDetailState, { services, ...input, onClose: close });
  // Taken from the state, not from the input, so that title and marks follow the item as the state
  // has it at each render.
  const { item } = detail;
  // Asked before the charts button is drawn: where the charts page cannot be opened, the button is
  // left out.
  const pages = services.get(pageOpenerKey);
  return (
    <div className={styles.detail}>
      <PageHeader title={<TrackerTitle item={item} badgeSize={30} />}>
        <TagButton item={item} />
        {pages.canOpen(trackerChartsPageKey) && (
          <Button startIcon={<InsightsRounded />} onClick={() => pages.open(trackerChartsPageKey, item.name)}>
            图表
          </Button>
        )}
        {!isPhone && (
          <>
            <Button
              startIcon={<AddCircleOutlineRounded />}
              onClick={({ currentTarget }) => addRecord(detail, currentTarget)}
            >
              新建
            </Button>
            <StarAndLock item={item} />
          </>
        )}
        <DetailMenuButton detail={detail} starAndLock={isPhone} />
      </PageHeader>
      <RecordsView detail={detail} hasNewButton />
    </div>
  );
}
