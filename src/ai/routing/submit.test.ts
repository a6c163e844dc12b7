import { expect, test, vi } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { SkillError } from '../../ai_client/skill_error.ts';
import { skillsKey } from '../../ai_client/skills.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { currentChatSession } from '../conversation/current_session.ts';

test('whose service is out of reach is still told what is on tomorrow', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 10) });
  const fail = () => Promise.reject(new SkillError('network'));
  const services = new Services(await startServices(device)).provide(skillsKey, {
    request: fail,
    stream: fail,
    readAbilities: fail,
    findAbilities: fail,
  } as never);
  const start = DateTime.wall(2027, 1, 7, 15);
  await services.get(eventManagerKey).addEvent(new CalendarEvent({ title: '看牙', start, end: start }));
  const chat = currentChatSession(services);
  await chat.submit('明天有什么事');
  expect(chat.messages.map(({ content }) => content)).toContainEqual(
    expect.objectContaining({ items: [expect.objectContaining({ title: '看牙' })] }),
  );
});
