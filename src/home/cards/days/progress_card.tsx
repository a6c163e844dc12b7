import { useContext } from 'react';
import { openLifeSettings } from '../../../tools/progress/open_life_settings.tsx';
import { TimeProgressCard } from '../../../tools/progress/time_progress_card.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import type { CardProps } from '../card_props.ts';
import { PressedCard } from './pressed_card.tsx';
import { useCardTime } from './use_card_time.tsx';

/** 时间进度. A press opens its page; one on 人生 asks for the birthday and the target age. */
export function ProgressCard(props: CardProps) {
  const services = useContext(ServicesContext);
  return (
    <PressedCard label="打开时间进度" actions={props.actions}>
      <TimeProgressCard
        size={props.size}
        now={useCardTime(props)}
        onOpenLifeSettings={() => openLifeSettings(services)}
      />
    </PressedCard>
  );
}
