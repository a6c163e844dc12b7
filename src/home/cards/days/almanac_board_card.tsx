import { useContext } from 'react';
import { pageOpenerKey } from '../../../app_state/page_opener.ts';
import { dayLabelsKey } from '../../../calendar_core/festivals/day_labels.ts';
import { luckyDaySearchPageKey } from '../../../tools/almanac/lucky_day_search_page_key.ts';
import { fetchedPage } from '../../../ui_common/pages/fetched_page.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../../ui_common/state/use_notifier.tsx';
import type { CardProps } from '../card_props.ts';
import { PressedCard } from './pressed_card.tsx';
import { useCardTime } from './use_card_time.tsx';

/** Fetched later: it brings the table of the almanac, for which no page has to wait. */
const OverviewAlmanacCard = fetchedPage(
  async () => (await import('../../../tools/almanac/overview_almanac_card.tsx')).OverviewAlmanacCard,
);

interface AlmanacBoardCardProps extends CardProps {
  /** Whether the card is as high as it needs, instead of filling its parent. */
  readonly isUnbounded?: boolean;
}

/** 老黄历 of the card's day. */
export function AlmanacBoardCard(props: AlmanacBoardCardProps) {
  const { size, date, options, actions, cornerInset, isUnbounded = false } = props;
  const services = useContext(ServicesContext);
  const labels = services.get(dayLabelsKey);
  useNotifier(labels.changes, () => labels.forDate(date));
  return (
    <PressedCard label="黄历详情" actions={actions} isLong={size === 'large' && !isUnbounded}>
      <OverviewAlmanacCard
        {...{ size, date, options, isUnbounded }}
        now={useCardTime(props)}
        extraInset={size === 'medium' ? cornerInset : 0}
        onDateChange={day => actions?.setDate(day)}
        onOpenFullActivities={() => actions?.open()}
        onSearchActivity={activity =>
          services
            .get(pageOpenerKey)
            .open(luckyDaySearchPageKey, { activity, description: '', startDate: date })
        }
      />
    </PressedCard>
  );
}
