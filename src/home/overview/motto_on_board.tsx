import ContentCopyRounded from '@mui/icons-material/ContentCopyRounded';
import MoreHorizRounded from '@mui/icons-material/MoreHorizRounded';
import OpenInFullRounded from '@mui/icons-material/OpenInFullRounded';
import RefreshRounded from '@mui/icons-material/RefreshRounded';
import { useContext } from 'react';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useToday } from '../../ui_common/state/use_today.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { CardAction } from '../cards/frame/card_action.tsx';
import { MottoCardState } from '../cards/lists/motto_card.ts';
import { MottoCard } from '../cards/lists/motto_card.tsx';
import { showMottoDetail } from '../cards/lists/show_motto_detail.tsx';
import { CardOnBoard } from './card_on_board.tsx';
import type { CardOnBoardProps } from './overview_card_info.tsx';

export function MottoOnBoard(props: CardOnBoardProps) {
  const services = useContext(ServicesContext);
  const motto = useViewState(MottoCardState, { services, date: useToday() });
  const showMenu = async (button: HTMLElement) => {
    const entries = [
      { value: () => showMottoDetail(services, motto), label: '查看全文', icon: OpenInFullRounded },
      { value: () => motto.next(), label: '换一句', icon: RefreshRounded },
      { value: () => motto.copy(), label: '复制格言', icon: ContentCopyRounded },
    ];
    const choose = await services.get(presenterKey).showAnchoredMenu([{ entries }], button);
    void choose?.();
  };
  const { size } = props.card;
  const actions =
    size === 'small'
      ? [
          <CardAction
            key="menu"
            icon={<MoreHorizRounded />}
            tooltip="格言操作"
            onClick={event => showMenu(event.currentTarget)}
          />,
        ]
      : [
          <CardAction key="next" icon={<RefreshRounded />} tooltip="换一句" onClick={() => motto.next()} />,
          <CardAction
            key="copy"
            icon={<ContentCopyRounded />}
            tooltip="复制格言"
            onClick={() => motto.copy()}
          />,
        ];
  return (
    <CardOnBoard
      {...props}
      ownActions={actions}
      draw={given => (
        <MottoCard
          {...given}
          actions={given.actions && { ...given.actions, open: () => showMottoDetail(services, motto) }}
          offset={motto.offset}
        />
      )}
    />
  );
}
