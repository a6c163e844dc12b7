import { SkillError } from '../../ai_client/skill_error.ts';
import type { ActionRequest, QueryResult } from '../conversation/action_request.ts';

/** Puts what has failed before the reason, in the message of a `SkillError`. */
export async function explainFailure<T>(what: string, work: Promise<T>): Promise<T> {
  try {
    return await work;
  } catch (error) {
    throw error instanceof SkillError ? new SkillError(error.kind, what + error.message) : error;
  }
}

/** Remembers an answer with its question, so that a later question can refer to it. */
export function rememberAnswer(
  request: ActionRequest,
  answer: string,
  title: string,
  result?: QueryResult,
): void {
  request.recordQueryResult(`问题: ${request.question}\n结果: ${answer}`, title, result);
}
