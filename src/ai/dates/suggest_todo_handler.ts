import { weatherServiceKey } from '../../weather/service/weather_service.ts';
import type { ActionHandler } from '../conversation/action_request.ts';
import { agendaForAi } from '../conversation/private_items.ts';
import { truncateItemsForService } from '../conversation/truncate_items.ts';
import { postNextStepHints } from '../routing/next_step_hints.ts';
import { explainFailure, rememberAnswer } from './answer_steps.ts';

const forecastDays = 3;

export const suggestTodo: ActionHandler = async request => {
  const { services, askedAt, context, intent } = request;
  request.showProgress('suggestTodo');
  const open = context.todoMaps.filter(todo => todo.is_completed !== true);
  // Titles and days matter here, pasted texts do not.
  const { items: todos } = truncateItemsForService(open, { maxFieldChars: 200, maxItems: 120 });
  if (todos.length === 0) return request.addAssistantText('你当前没有未完成的待办任务。');
  const { candidateMaps } = context;
  const items =
    candidateMaps.length > 0
      ? candidateMaps
      : context.sending(
          '',
          agendaForAi(services, askedAt.date, askedAt.date).map(item => item.toBriefMap()),
        );
  const weather = services.get(weatherServiceKey).currentCityWeather;
  const weatherData = weather && {
    city: weather.city,
    days: weather.days.slice(0, forecastDays).map(day => day.toJson()),
  };
  const body = {
    calendarData: JSON.stringify(items),
    todoData: JSON.stringify(todos),
    ...(weatherData && { weatherData: JSON.stringify(weatherData) }),
  };
  const text = await explainFailure('生成待办建议失败：', request.showAnswer('suggest-todo', body));
  rememberAnswer(request, text, '待办建议', { targetEntityType: 'todo' });
  request.addNavigationLink('去看看待办', { destination: 'todo' });
  postNextStepHints(request, intent.nextActions);
};
