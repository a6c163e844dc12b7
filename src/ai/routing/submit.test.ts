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
import { RuledSkills } from '../rules/ruled_skills.ts';

test('whose service is out of reach is still told what is on tomorrow, and can write something down', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  await using device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 10) });
  const fail = () => Promise.reject(new SkillError('network'));
  const away = { request: fail, stream: fail, readAbilities: fail, findAbilities: fail } as never;
  const own = await startServices(device);
  const services = new Services(own).provide(skillsKey, new RuledSkills(own, away));
  const start = DateTime.wall(2027, 1, 7, 15);
  await services.get(eventManagerKey).addEvent(new CalendarEvent({ title: '看牙', start, end: start }));
  const chat = currentChatSession(services);
  const answersTo = async (question: string) => {
    await chat.submit(question);
    return chat.messages.map(({ content }) => content);
  };
  const items = [expect.objectContaining({ title: '看牙' })];
  expect(await answersTo('明天有什么事')).toContainEqual(expect.objectContaining({ items }));
  const events = [expect.objectContaining({ title: '小赵' })];
  expect(await answersTo('小赵生日3月5日')).toContainEqual(expect.objectContaining({ events }));
  const text = '可以这样说：爸爸的生日是3月5日。';
  expect(await answersTo('添加小赵家宝宝的生日')).toContainEqual({ kind: 'text', text });
});
