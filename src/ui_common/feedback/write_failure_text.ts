import type { SqlErrorKind } from '../../platform/sqlite.ts';

const reasons: Partial<Readonly<Record<SqlErrorKind, readonly [reason: string, advice: string]>>> = {
  full: ['存储空间不足', '请清理后再试'],
  busy: ['另一个程序正在使用数据文件', '请稍后再试'],
  readonly: ['数据文件夹不能写入', '请检查它的权限'],
  missing: ['数据文件已被移走或替换', '请重新启动Corvel日历'],
  newer: ['数据来自更新的版本', '请先更新Corvel日历'],
  damaged: ['数据文件已损坏', '请重新启动Corvel日历来修复'],
};

export function writeFailureText(kind: SqlErrorKind): string {
  const reason = reasons[kind]?.join('，');
  return reason ? `没有保存：${reason}` : '没有保存，请重试';
}

/** Says that nothing can be saved, while nobody has tried to yet. */
export function cannotWriteText(kind: SqlErrorKind): string {
  return `现在不能保存：${writeFailureReason(kind)}。已有的内容可以照常查看`;
}

/** The reason of a failure, for a message that begins with what has failed. */
export function writeFailureReason(kind: SqlErrorKind): string {
  return reasons[kind]?.join('，') ?? '数据未能写入';
}
