/*
 * Names the refusals of the assistant and turns errors into answers for the app. `refusalOf` makes
 * a refusal of whatever was thrown, `refusalBody` gives its code and text, and `refusalAnswer`
 * adds the HTTP status. Most are functions, so that each failure gets an error of its own.
 */
import { unansweredText } from '../../src/ai/rules/answer_source.ts';
import { SkillError } from '../../src/ai_client/skill_error.ts';
import { syncErrorMessage } from '../../src/cloud/result_codes.ts';
import { PlainAnswer } from '../web/plain_answer.ts';
import { badForm, ExplainedRefusal, Refusal, serverError, TooLong } from '../web/refusal.ts';

export const notSignedIn = () => new ExplainedRefusal('请先登录再使用 AI 功能。', -11, 401);
export const unknownSkill = () => new Refusal(-19, 404);
export const needsModel = () => new ExplainedRefusal(unansweredText, 501, 501);
export const noUsableAnswer = () =>
  new ExplainedRefusal('没有得到可用的回答，请换个说法再试。', serverError, 502);
/** The log has this text, too, for whoever runs the service. */
export const keyRefused = () =>
  new ExplainedRefusal('助手暂时不能回答：语言模型拒绝了访问，请检查 MODEL_KEY。', serverError, 502);
export const modelAway = () =>
  new ExplainedRefusal(
    '助手暂时不能回答：连接不到语言模型，请稍后重试，或检查 MODEL_URL。',
    serverError,
    502,
  );
export const tooLate = () => new ExplainedRefusal('请求超时，请稍后重试。', serverError, 504);

/**
 * A `SkillError` becomes `needsModel`. An error nobody foresaw becomes a plain 500, and its own
 * message goes no further.
 */
export function refusalOf(error: unknown): Refusal {
  if (error instanceof SkillError) return needsModel();
  return error instanceof Refusal ? error : new Refusal(serverError, 500);
}

/** The text is for the user. */
export function refusalBody(refusal: Refusal) {
  // Only an `ExplainedRefusal` brings its own text; for others the code decides.
  const errmsg = refusal instanceof ExplainedRefusal ? refusal.text : syncErrorMessage(refusal.code);
  return { errcode: refusal.code, errmsg };
}

/** A refusal has a status of its own: the app takes any body that comes with 200 for the answer. */
export function refusalAnswer(refusal: Refusal): PlainAnswer {
  const { code, retryAfterSeconds } = refusal;
  // Counts only for `badForm`, where a body that is too long gets 413 and other faults of form
  // 400.
  const formStatus = refusal instanceof TooLong ? 413 : 400;
  return new PlainAnswer('application/json', JSON.stringify(refusalBody(refusal)), {
    status: code === badForm ? formStatus : refusal.status,
    ...(retryAfterSeconds !== undefined && { headers: { 'retry-after': String(retryAfterSeconds) } }),
  });
}
