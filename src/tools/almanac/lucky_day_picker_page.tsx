/*
 * Lets the reader choose what a lucky day is wanted for, from a catalogue grouped by category. A
 * press opens the search page with the name and description of that activity and hands on the
 * start date unchanged. Nothing is searched or stored here.
 */
import ButtonBase from '@mui/material/ButtonBase';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { auspiciousActivityCatalogue } from './auspicious_activities.ts';
import styles from './lucky_day_picker_page.module.css';
import { luckyDaySearchPageKey } from './lucky_day_search_page_key.ts';

/** 择吉日: asks what the day is to be for. */
export function AuspiciousDayPickerPage({ startDate }: { readonly startDate: DateTime | null }) {
  const pages = useService(pageOpenerKey);
  // Keys need to be unique only within their own list, so an activity such as 嫁娶 may appear under
  // two categories.
  return (
    <div className={styles.page}>
      {auspiciousActivityCatalogue.map(({ name, activities }) => (
        <section key={name}>
          <h2>{name}</h2>
          <ul>
            {activities.map(activity => (
              <li key={activity.name}>
                <ButtonBase
                  onClick={() =>
                    pages.open(luckyDaySearchPageKey, {
                      activity: activity.name,
                      description: activity.description,
                      startDate,
                    })
                  }
                >
                  {activity.name}
                </ButtonBase>
              </li>
            ))}
          </ul>
        </section>
      ))}
    </div>
  );
}
