/*
 * Offers two gallery views of the search: the real page with nothing typed, and the result list
 * alone, fed with long made-up texts. The second needs no search state, as it builds its own
 * entries.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { ScheduleSearchPage } from './schedule_search_page.tsx';
import { SearchResultList } from './search_result_list.tsx';

export const screen: RegisteredScreen = {
  title: '搜索',
  views: {
    搜索: () => (
      <main style={{ height: '100dvh', background: 'var(--cv-background)' }}>
        <ScheduleSearchPage input={undefined} />
      </main>
    ),
    长标题: () => (
      <main style={{ minHeight: '100dvh', background: 'var(--cv-background)' }}>
        <LongResults />
      </main>
    ),
  },
};

const title = '云南自驾：昆明、大理、丽江，沿途看看还有哪些古镇值得停下来住上一晚';
const description =
  '先订好第一天的酒店，其余的到了再说。行李尽量少带，雨衣和防晒一定要有，照相机的电池提前充好。';

function LongResults() {
  const agenda = useService(agendaItemsKey);
  const { today } = useService(deviceKey).clock;
  // Gives tomorrow, a day more than a year back, and today, each from 9:00 and three days long.
  // The offset also serves as the id, which must differ because the list uses entry ids as keys.
  const [next, past, undated] = [1, -400, 0].map(days => {
    const start = today.addDays(days).with({ hour: 9 });
    const event = new CalendarEvent({ id: `${days}`, title, description, start, end: start.addDays(3) });
    return agenda.toViewEntry(event);
  });
  if (!next || !past || !undated) return null;
  return (
    <SearchResultList
      query="古镇 照相机"
      dated={[next, past]}
      undated={[{ entry: undated, kindLabel: '便签', sortTime: 0 }]}
      today={today.epochDay}
    />
  );
}
