import { useContext } from 'react';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import { SpecialDayListCard } from '../../special_days/cards/special_day_list_card.tsx';
import { specialDayPageKey } from '../../special_days/events/special_days_pages.ts';
import { specialDayAccentColor } from '../../special_days/form/special_day_kind.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { ContentOf } from '../conversation/messages.ts';
import { CreatedSpecialDaysState } from './created_special_days.ts';
import styles from './record_cards.module.css';

type CreatedSpecialDaysProps = Pick<ContentOf<'specialEventCard'>, 'text' | 'events'>;

/** Birthdays, anniversaries and countdowns, to read and to open. */
export function CreatedSpecialDays({ text, events }: CreatedSpecialDaysProps) {
  const services = useContext(ServicesContext);
  const { days } = useViewState(CreatedSpecialDaysState, { services, events });
  return (
    <article>
      <strong className={styles.title}>{text}</strong>
      <ul className={styles.days}>
        {days.map(({ item, nextDate, daysLeft, captions, label, badge }) => (
          <li key={item.id}>
            <SpecialDayListCard
              date={nextDate}
              title={item.title}
              subtitle={captions.join('\n')}
              subtitleMaxLines={captions.length}
              accentColor={specialDayAccentColor(item.specialData?.type ?? 'none')}
              days={Math.abs(daysLeft)}
              label={label}
              passed={daysLeft < 0}
              badgeTopText={badge?.top}
              badgeMainText={badge?.main}
              onClick={() => services.get(pageOpenerKey).open(specialDayPageKey, item.id)}
            />
          </li>
        ))}
      </ul>
    </article>
  );
}
