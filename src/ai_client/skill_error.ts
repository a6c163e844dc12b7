import type { JsonObject } from '../base/text/json_object.ts';
import { HttpError } from '../platform/http.ts';

type SkillErrorKind = 'network' | 'timeout' | 'refused';

const texts: Readonly<Record<SkillErrorKind, string>> = {
  network: '网络连接异常，请检查网络后重试。',
  timeout: '请求超时，请稍后重试。',
  refused: '出错了，请稍后重试。',
};

/** Why there is no answer, or only a part of it. The message is for the user. */
export class SkillError extends Error {
  override readonly name = 'SkillError';

  constructor(
    readonly kind: SkillErrorKind,
    message = texts[kind],
  ) {
    super(message);
  }

  /** The error for a request that the service refuses, with the reason that it gives. */
  static refused({ errmsg }: JsonObject): SkillError {
    return new SkillError('refused', (typeof errmsg === 'string' && errmsg) || undefined);
  }

  static from(error: unknown): SkillError {
    if (error instanceof SkillError) return error;
    if (!(error instanceof HttpError)) return new SkillError('refused');
    return new SkillError(error.kind === 'timeout' ? 'timeout' : 'network');
  }
}
