/*
 * Shows one special day as a whole page, found by the id that the page gets as its input.
 * SpecialDayState looks the day up and follows its changes; the page only draws the title, the
 * actions and the body from it.
 */
import SearchOffRounded from '@mui/icons-material/SearchOffRounded';
import { useContext } from 'react';
import { EmptyState } from '../../../ui_common/cards/empty_state.tsx';
import { usePageFrame } from '../../../ui_common/pages/page_frame.tsx';
import { PageHeader } from '../../../ui_common/pages/page_header.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import { SpecialDayActions } from './special_day_actions.tsx';
import { SpecialDayBody } from './special_day_body.tsx';
import styles from './special_day_page.module.css';
import { SpecialDayState } from './special_day_page.ts';

/** A special day on a page of its own. */
export function SpecialDayPage({ input: id }: { readonly input: string }) {
  const services = useContext(ServicesContext);
  const { close } = usePageFrame();
  const day = useViewState(SpecialDayState, { services, id, onClose: close });
  // While the day is still being looked up, detail is null and isMissing false, so only the header
  // with an empty title shows. The empty state waits for isMissing.
  const { detail, isMissing } = day;
  return (
    <div className={styles.page}>
      <PageHeader title={<h1 className={styles.title}>{detail?.item.title}</h1>}>
        <SpecialDayActions day={day} />
      </PageHeader>
      {detail && <SpecialDayBody detail={detail} />}
      {isMissing && <EmptyState icon={SearchOffRounded} text="未找到数据" />}
    </div>
  );
}
