import type { ActionRequest } from '../conversation/action_request.ts';

/** What the user could say next, by the action that it leads to. Other actions are not suggested. */
const hints = new Map(
  Object.entries({
    create: '根据这次结果直接新建一个日程或提醒（如“帮我安排下次理发”）',
    query_record: '继续查别的时间段记录（如“再看看上个月的记录”）',
    create_birthday: '顺手新建一个生日（如“帮我记下爸爸的生日”）',
    query_birthday: '继续查别的生日信息（如“再看看下个月谁过生日”）',
    create_anniversary: '顺手新建一个纪念日（如“帮我记下结婚纪念日”）',
    query_anniversary: '继续查别的纪念日信息（如“再看看今年还有哪些纪念日”）',
    create_countdown: '顺手新建一个倒数日（如“帮我加一个考试倒计时”）',
    query_countdown: '继续查别的倒数日（如“再看看最近还有哪些目标日”）',
    generate_checklist: '把这件事整理成可执行清单',
    split_todo: '把这件事整理成可执行清单',
    suggest_todo: '结合今天的日程和空闲时间，建议我先做哪个待办',
    extract_todos: '从这段内容里提取待办（如“帮我从这段内容里提取待办”）',
    query_note: '继续缩小范围查便签（如“只看和报销相关的便签”）',
    query_auspicious_day: '继续找某件事更合适的日子（如“这周哪天适合搬家”）',
    query_almanac: '再查某个具体日期的黄历（如“那周六黄历怎么样”）',
    query_weather: '继续查未来几天或别的城市天气（如“顺便查下上海周末天气”）',
  }),
);

/** What usually follows an action. */
const usual: Readonly<Record<string, readonly string[]>> = {
  query_weather: ['query_weather'],
  query_almanac: ['query_auspicious_day', 'query_almanac'],
  query_todo: ['suggest_todo'],
  query_birthday: ['create_birthday', 'query_birthday'],
  query_anniversary: ['create_anniversary', 'query_anniversary'],
  query_countdown: ['create_countdown', 'query_countdown'],
  query_note: ['query_note', 'extract_todos'],
  query_record: ['query_record'],
};

export function usualNextActions(action: string): readonly string[] {
  return usual[action] ?? [];
}

/** Shows hints in a row of their own below the answer. */
export function postNextStepHints(
  request: Pick<ActionRequest, 'addCard'>,
  nextActions: readonly string[] = [],
): void {
  const lines = nextActions
    .flatMap(action => hints.get(action) ?? [])
    .map((hint, index) => `${index + 1}. ${hint}`);
  if (lines.length > 0)
    request.addCard({ kind: 'text', text: ['下一步你可以继续说：', ...lines].join('\n'), isHint: true });
}
