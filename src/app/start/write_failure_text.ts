/*
 * Turns the kind of a database error into a message for the user, with a general one for kinds
 * without their own.
 */
import type { SqlErrorKind } from '../../platform/sqlite.ts';

const reasons: Partial<Readonly<Record<SqlErrorKind, string>>> = {
  full: '磁盘空间不足，没有保存',
  busy: '另一个程序正在使用数据文件，没有保存',
  readonly: '数据文件夹不能写入，没有保存',
  missing: '数据文件夹已被移走或删除，没有保存。请重新启动Corvel日历',
  newer: '数据来自更新的版本，没有保存。请先更新Corvel日历',
  damaged: '数据文件已损坏，没有保存',
};

export function writeFailureText(kind: SqlErrorKind): string {
  return reasons[kind] ?? '没有保存，请重试';
}
