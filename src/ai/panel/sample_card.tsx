import { useContext } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { besideOf } from '../../ui_common/menus/menu_place.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { AiChatSession } from '../conversation/ai_chat_session.ts';
import type { MessageContent } from '../conversation/messages.ts';
import { showPlannerPanel } from './show_ai_popover.tsx';

interface SampleCardProps {
  readonly card: (services: Services, today: DateTime) => MessageContent;
}

/** Shows a card in the gallery, in a conversation of its own. */
export function SampleCard({ card }: SampleCardProps) {
  return (
    <SamplePanel
      prepare={services => {
        const { clock } = services.get(deviceKey);
        const chat = new AiChatSession({ clock, answer: async () => {} });
        chat.insertMessage(card(services, clock.today));
        return { chat, actions: new Set() };
      }}
    />
  );
}

interface SamplePanelProps {
  readonly prepare: (services: Services) => Parameters<typeof showPlannerPanel>[1];
}

/** Shows the assistant's panel in the gallery, already open. */
export function SamplePanel({ prepare }: SamplePanelProps) {
  const services = useContext(ServicesContext);
  return (
    <main style={{ height: '100dvh', display: 'grid', alignItems: 'end', padding: 12 }}>
      <button
        type="button"
        style={{ justifySelf: 'start' }}
        ref={button => {
          if (!button || button.dataset.opened !== undefined) return;
          button.dataset.opened = '';
          void showPlannerPanel(services, prepare(services), besideOf(button));
        }}
      >
        助
      </button>
    </main>
  );
}
