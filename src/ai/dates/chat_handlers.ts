import type { ActionHandler } from '../conversation/action_request.ts';
import { explainFailure } from './answer_steps.ts';

export const chat: ActionHandler = async request => {
  request.showProgress('chat');
  await explainFailure('出错了：', request.showAnswer('chat'));
};

export const processText: ActionHandler = async request => {
  request.addAssistantText(`AI 聊天窗口当前主要用于日程、待办和时间管理相关能力。

文案处理 暂时不在这里开放，请到便签页内使用 AI 工具。

润色、翻译、总结、纠错、扩写等能力，当前默认只在便签内部的 AI 工具中开放。`);
};
