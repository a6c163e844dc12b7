import { useMemo, useState } from 'react';
import { SegmentedButtonGroup } from '../../ui_common/segments/segmented_button_group.tsx';
import { useToday } from '../../ui_common/state/use_today.tsx';
import { tellRowsInSight } from '../cards/lists/inert_while_cut_off.tsx';
import { AgendaCard, useAgenda } from '../cards/lists/item_cards.tsx';
import { CardOnBoard } from './card_on_board.tsx';
import type { CardOnBoardProps } from './overview_card_info.tsx';

const ranges = [
  { value: true, label: '今天' },
  { value: false, label: '7天' },
];

export function AgendaOnBoard(props: CardOnBoardProps) {
  const [isTodayOnly, setIsTodayOnly] = useState(false);
  const [rowsInSight, setRowsInSight] = useState(Infinity);
  const listRef = useMemo(() => tellRowsInSight(setRowsInSight), []);
  const agenda = useAgenda(isTodayOnly, useToday());
  const moreCount = (agenda?.rows.length ?? 0) - rowsInSight;
  const choice = props.host && props.card.size !== 'small' && (
    <SegmentedButtonGroup
      label="范围"
      height={28}
      fontSize={12}
      value={isTodayOnly}
      options={ranges}
      onChange={setIsTodayOnly}
    />
  );
  return (
    <CardOnBoard
      {...props}
      title={isTodayOnly ? '今日安排' : '近期事件'}
      note={choice && moreCount > 0 ? `还有${moreCount}项` : undefined}
      fixedAction={choice}
      draw={given => <AgendaCard {...given} {...{ isTodayOnly, listRef }} />}
    />
  );
}
