import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import { useContext } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { useCompactScreen } from '../../ui_common/look/use_screen.tsx';
import { Pager } from '../../ui_common/pager/pager.tsx';
import { CvAppBarActionButton } from '../../ui_common/rows/cv_app_bar_action_button.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { openLifeSettings } from '../progress/open_life_settings.tsx';
import { DateCard } from './date_card.tsx';
import { DateDetailsState } from './date_details.ts';
import styles from './date_details_page.module.css';

/** Tells all about a day. The user can turn to others. */
export function DateDetailsPage({ date }: { readonly date: DateTime }) {
  const services = useContext(ServicesContext);
  const details = useViewState(DateDetailsState, { services, date });
  const { dayIndex, dayCount, now } = details;
  const isCompact = useCompactScreen();
  return (
    <div className={styles.page}>
      {!isCompact && (
        <CvAppBarActionButton
          icon={<ChevronLeftRounded />}
          tooltip="前一天"
          className={styles.arrow ?? ''}
          onClick={() => details.showDay(dayIndex - 1)}
        />
      )}
      <div className={styles.days}>
        <Pager
          index={dayIndex}
          count={dayCount}
          onIndexChange={index => details.showDay(index)}
          page={index => (
            <DateCard
              date={details.dayAt(index)}
              today={now}
              info={details.infoAt(index)}
              progress={details.progressAt(index)}
              onOpenLifeSettings={() => openLifeSettings(services)}
            />
          )}
        />
      </div>
      {!isCompact && (
        <CvAppBarActionButton
          icon={<ChevronRightRounded />}
          tooltip="后一天"
          className={styles.arrow ?? ''}
          onClick={() => details.showDay(dayIndex + 1)}
        />
      )}
    </div>
  );
}
