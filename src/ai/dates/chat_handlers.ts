import type { ActionHandler } from '../conversation/action_request.ts';
import { asksHow, helpAnswerTo } from '../routing/help_answer.ts';
import { readSpans } from '../words/named_spans.ts';
import { explainFailure } from './answer_steps.ts';

export const chat: ActionHandler = async request => {
  const { services, question, memory } = request;
  if (memory.hasModel === false && asksHow.test(question)) {
    const help = helpAnswerTo(services, question);
    request.addAssistantText(help?.answer ?? '这个可以在设置里找找，常见的问题都写在「帮助与反馈」里。');
    return request.addNavigationLink('去看看帮助', { destination: 'help' });
  }
  request.showProgress('chat');
  // Nobody knows better than the help how the app is used.
  const help = asksHow.test(question) ? helpAnswerTo(services, question) : undefined;
  const body = help ? { help: `${help.question} ${help.answer}` } : {};
  await explainFailure('出错了：', request.showAnswer('chat', body));
};

/** Leads to the page of periods. What is written down there is private, so nothing of it is told. */
export const queryCycle: ActionHandler = async request => {
  const [day] = readSpans(request.question, request.askedAt.date, true);
  // What was asked is private, too: with this id it goes along with no later question.
  request.recordQueryResult('生理周期', '生理周期', { relatedIds: ['private_cycle:asked'] });
  request.addAssistantText('经期在「生理周期」里查看和记录。');
  request.addNavigationLink('去看看生理周期', { destination: 'cycle', ...(day && { date: day.first }) });
};

export const processText: ActionHandler = async request => {
  request.addAssistantText(`AI 聊天窗口当前主要用于日程、待办和时间管理相关能力。

文案处理 暂时不在这里开放，请到便签页内使用 AI 工具。

润色、翻译、总结、纠错、扩写等能力，当前默认只在便签内部的 AI 工具中开放。`);
};
