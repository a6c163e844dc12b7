import AddRounded from '@mui/icons-material/AddRounded';
import TuneRounded from '@mui/icons-material/TuneRounded';
import Button from '@mui/material/Button';
import { useContext } from 'react';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { luckyDaysPageKey } from '../../calendar_ui/almanac_tab/almanac_pages.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { type MonthCardItem, monthCardLayoutKey } from '../boards/card_board.ts';
import { monthCardKinds } from '../boards/month_card_kinds.ts';
import type { CardActions } from '../cards/card_props.ts';
import { CardAction } from '../cards/frame/card_action.tsx';
import styles from './card_controls.module.css';
import { MonthCardsContext } from './month_cards_context.tsx';

interface CardControlProps {
  readonly card: MonthCardItem;
  readonly date: DateTime;
  readonly actions: CardActions;
}

/** The control of a card that has one beside its rows. */
export function CardControl({ card, date, actions }: CardControlProps) {
  const services = useContext(ServicesContext);
  const board = services.get(monthCardLayoutKey);
  switch (card.kind) {
    case 'agenda':
      return (
        <CardAction
          icon={<AddRounded />}
          tooltip="新建当日日程"
          onClick={event => {
            board.report('open_create', card);
            void services
              .get(itemEditorKey)
              .showEventEditor({ tab: 'event', start: date, anchor: event.currentTarget });
          }}
        />
      );
    case 'almanac':
      return (
        <Button
          size="small"
          className={styles.luckyDays ?? ''}
          onClick={() => {
            board.report('open', card);
            services.get(pageOpenerKey).open(luckyDaysPageKey, date);
          }}
        >
          择吉日
        </Button>
      );
    case 'upcoming':
    case 'todo':
    case 'festivals':
      return (
        <Button size="small" className={styles.all ?? ''} onClick={actions.open}>
          全部
        </Button>
      );
    default:
      return null;
  }
}

/** Covers a card while cards are arranged: a press anywhere on it offers what can be changed. */
export function AdjustButton({ card }: { readonly card: MonthCardItem }) {
  const around = useContext(MonthCardsContext);
  return (
    <button
      type="button"
      className={styles.adjust}
      aria-label={`调整${monthCardKinds[card.kind].title}`}
      onClick={event => {
        const { left, right, top, bottom } = event.currentTarget.getBoundingClientRect();
        around?.showMenu(card, { left: (left + right) / 2, top: (top + bottom) / 2 });
      }}
    >
      <span>
        <TuneRounded />
        调整
      </span>
    </button>
  );
}
