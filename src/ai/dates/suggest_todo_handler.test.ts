import { expect, test } from 'vitest';
import { Services } from '../../app_state/services.ts';
import { type WeatherService, weatherServiceKey } from '../../weather/service/weather_service.ts';
import type { ActionContext } from '../conversation/action_context.ts';
import { shownAnswer } from './fixtures/shown_answer.ts';
import { suggestTodo } from './suggest_todo_handler.ts';

test('only open todos are sent, and weather only where it is known', async () => {
  const services = new Services().provide(weatherServiceKey, { currentCityWeather: null } as WeatherService);
  const answerFor = (...todoMaps: ActionContext['todoMaps']) => {
    const context = { todoMaps, candidateMaps: [{ id: '7' }] } as unknown as ActionContext;
    return shownAnswer(suggestTodo, null, { services, context });
  };
  const done = { id: '1', is_completed: true };
  expect(await answerFor(done)).toEqual(['你当前没有未完成的待办任务。']);
  expect(await answerFor(done, { id: '2' })).toEqual([
    'suggest-todo [{"id":"7"}] [{"id":"2"}]',
    '去看看待办 todo',
  ]);
});
