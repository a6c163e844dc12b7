/*
 * Draws one day as lines of words inside a button, with a progress ring next to it. The state
 * object supplies the day's names and, for the card's present time, the values of the ring; the
 * component itself chooses the lines by size. While actions is null the whole card is inert.
 */
import { useContext } from 'react';
import { dateText, monthDayText } from '../../../calendar_core/days/date_texts.ts';
import { relativeDayWord } from '../../../calendar_core/days/relative_day_word.ts';
import { weekdayLabel } from '../../../calendar_core/days/weeks.ts';
import { zodiacAnimal } from '../../../calendar_core/lunar/ganzhi.ts';
import { ProgressRing } from '../../../ui_common/rows/progress_ring.tsx';
import { RowButton } from '../../../ui_common/rows/row_button.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { useViewState } from '../../../ui_common/state/use_view_state.tsx';
import type { CardProps } from '../card_props.ts';
import styles from './date_info_card.module.css';
import { DateInfoCardState } from './date_info_card.ts';
import { useCardTime } from './use_card_time.tsx';

/** 日期信息: the card's day in words, beside how far the year, or what the user cares for, has run with it. A press tells more. */
export function DateInfoCard(props: CardProps) {
  const { size, date, actions } = props;
  const services = useContext(ServicesContext);
  const card = useViewState(DateInfoCardState, { services, date });
  const now = useCardTime(props);
  const { lunarDate, constellation, labels } = card.names;
  const isSmall = size === 'small';
  // lunarDate may be absent. The empty object then leaves all four undefined instead of throwing.
  const { yearGanzhi, monthGanzhi, dayGanzhi, monthDayText: lunarDay } = lunarDate ?? {};
  // Two lines when small, else three. Empty and undefined parts are dropped on drawing, but
  // undefined joined with 年 would be visible text, so such parts are guarded by lunarDate or
  // yearGanzhi first. A line keeps its place even when it has no parts, so its position can serve
  // as key.
  const lines = isSmall
    ? [[monthDayText(date)], [lunarDay]]
    : [
        [dateText(date), weekdayLabel(date.weekday, '星期'), relativeDayWord(date.daysSince(now), -1, 1)],
        lunarDate ? [lunarDay, `${yearGanzhi}年`, `${monthGanzhi}月`, `${dayGanzhi}日`] : [],
        [yearGanzhi && `${zodiacAnimal(yearGanzhi)}年`, constellation, ...labels],
      ];
  return (
    <div inert={!actions} className={isSmall ? `${styles.card} ${styles.small}` : styles.card}>
      <RowButton className={styles.texts} aria-description="查看日期详情" onClick={() => actions?.open()}>
        {[...lines.entries()].map(([place, parts]) => (
          <span key={place}>
            {parts.filter(Boolean).map(part => (
              <span key={part}>{part}</span>
            ))}
          </span>
        ))}
      </RowButton>
      <ProgressRing {...card.progressAt(now)} />
    </div>
  );
}
