import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { DatabaseRepair } from '../../platform/sqlite.ts';
import { ToastCenter } from '../../ui_common/feedback/toast_center.ts';
import { tellAboutData } from './data_notices.ts';

test('one message names all that is wrong with the files, also what is found out later', () => {
  const events = { name: 'events.db', savedRows: 120, keptAs: 'events.db.damaged' };
  const repairs = new ValueNotifier<readonly DatabaseRepair[]>([events]);
  const toasts = new ToastCenter(new ManualClock(0), () => null);
  tellAboutData({ saveProblem: 'full', databases: { repairs } }, toasts);
  repairs.value = [events, { ...events, name: 'todos.db', savedRows: 3 }];
  expect(toasts.toast.value?.text).toBe(
    '磁盘空间不足，没有保存。已有的内容可以照常查看\n' +
      '日程文件曾经损坏，已找回 120 条；待办文件曾经损坏，已找回 3 条。原文件保留在数据文件夹中',
  );
});
