import { useContext, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { signedInUsers } from '../../cloud/session/fixtures/signed_in_users.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { itemSharerKey } from '../../events/operations/item_sharer.ts';
import { DetachedEvents } from '../../events/store/detached_events.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { previewServices, unknownCalendars } from '../import/preview_services.ts';
import { EventShareView } from './event_share_view.tsx';
import { EventSharer, eventSharerKey } from './event_sharer.ts';

export const screen: RegisteredScreen = {
  title: '分享日程',
  views: {
    一个日程: () => <Sample count={1} />,
    三十个日程: () => <Sample count={30} />,
    长标题: () => <Sample count={2} title={'跨部门评审与下一季度资源安排讨论会，'.repeat(5)} />,
  },
};

interface SampleProps {
  readonly count: number;
  readonly title?: string;
}

/** 创建分享 works, with a link that nobody can open. */
function Sample({ count, title = '会议' }: SampleProps) {
  const around = useContext(ServicesContext);
  const [services] = useState(() => {
    const { clock } = around.get(deviceKey);
    const events = Array.from({ length: count }, (_, number) => {
      const start = clock.today.addDays(Math.floor(number / 5)).with({ hour: 8 + 2 * (number % 5) });
      return new CalendarEvent({ title: `${title} ${number + 1}`, start, location: '二楼会议室' });
    });
    const store = new DetachedEvents(unknownCalendars, clock);
    store.replaceAll(events);
    const own = previewServices(around, store, store);
    const answer = () => ({ share: { share_token: 'a' }, url_link: 'https://service.example/share?token=a' });
    const sharer = new EventSharer(own, signedInUsers({ answer }));
    own.provide(itemSharerKey, sharer).provide(eventSharerKey, sharer);
    for (const event of events) sharer.basket.add(event);
    return own;
  });
  return (
    <ServicesContext value={services}>
      <main style={{ display: 'flex', maxWidth: 540, height: '100dvh', background: 'var(--cv-background)' }}>
        <EventShareView />
      </main>
    </ServicesContext>
  );
}
