/** What the user reads of the cloud's answers. 401 and 405 are HTTP statuses; -100 stands for no answer at all. */
const resultCodeMessages: Readonly<Record<number, string>> = {
  0: '成功',
  [-1]: '参数不正确',
  [-2]: '账号不存在',
  [-3]: '账号或密码错误',
  [-4]: '验证码错误',
  [-5]: '验证码已过期',
  [-6]: '验证码发送失败，请稍后再试',
  [-7]: '注册尝试过多，请稍后再试',
  [-8]: '该邮箱已注册',
  [-9]: '该手机号已注册',
  [-10]: '服务器内部错误，请稍后再试',
  [-11]: '登录状态已过期，请重新登录',
  [-12]: '微信服务暂时不可用',
  [-13]: '未授权访问，请重新登录',
  [-16]: '微信返回数据无效',
  [-17]: '数据为空',
  [-18]: '微信账号已绑定其它用户',
  [-19]: '数据类型不支持',
  [-20]: '提交数据格式错误',
  [-21]: '需要先拉取最新数据，请稍后自动重试',
  [-23]: '邮箱验证码发送失败，请稍后再试',
  [-24]: '邮箱验证码错误',
  [-25]: '邮箱验证码已过期',
  [-26]: '操作过于频繁，请稍后再试',
  [-27]: '服务器内部错误，请稍后再试',
  [-28]: '不能解绑最后一个绑定方式',
  [-29]: '请先设置密码后再进行此操作',
  [-30]: '云端空间已满，请删除一些内容',
  [-100]: '网络连接失败，请检查网络后自动重试',
  401: '未登录或登录已过期，请重新登录',
  405: 'Outlook 拒绝修改该日程，请尝试重新同步后再编辑',
};

/** Codes with which the same change would fail again. */
export const nonRetryableSyncCodes: ReadonlySet<number> = new Set([-1, -19, -20, 401, 405]);

export function syncErrorMessage(code: number): string {
  if (code === 408) return '网络请求超时，将自动重试';
  if (code === 429) return '同步请求较多，将稍后自动重试';
  if (code >= 500 && code <= 599) return '云服务暂时不可用，将自动重试';
  return resultCodeMessages[code] ?? `未知错误 (${code})`;
}

export function timeOutMessage(milliseconds: number): string {
  return `批量拉取超时(${milliseconds / 1000}s)`;
}

/** What the user reads when no answer came, as without a network. */
export const noNetworkMessage = syncErrorMessage(-100);

/** Whether a pull has failed because no answer came. */
export function isNoAnswerMessage(text: string | null): boolean {
  return text === noNetworkMessage || /^批量拉取超时\(\d+s\)$/.test(text ?? '');
}
