import type { SqlErrorKind } from '../../platform/sqlite.ts';

const reasons: Partial<Readonly<Record<SqlErrorKind, readonly [reason: string, advice?: string]>>> = {
  full: ['存储空间不足'],
  busy: ['另一个程序正在使用数据文件'],
  readonly: ['数据文件夹不能写入'],
  missing: ['数据文件夹已被移走或删除', '请重新启动Corvel日历'],
  newer: ['数据来自更新的版本', '请先更新Corvel日历'],
  damaged: ['数据文件已损坏'],
};

export function writeFailureText(kind: SqlErrorKind): string {
  const [reason, advice] = reasons[kind] ?? [];
  if (!reason) return '没有保存，请重试';
  return `${reason}，没有保存${advice ? `。${advice}` : ''}`;
}

/** For a message that begins with what has failed. */
export function writeFailureReason(kind: SqlErrorKind): string {
  return reasons[kind]?.join('，') ?? '数据未能写入';
}
