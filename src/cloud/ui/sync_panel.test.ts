/*
 * Checks the texts of the sync panel with a real SyncPanelState, fed by a sample overview and a
 * clock that stands still. openPanel wires the services and attaches the panel; the tables then
 * set queue contents beside the expected title, names or row texts. The last table goes round the
 * panel and calls syncNowFromPanel directly, reading the answer from a real ToastCenter.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { accountEntryKey } from '../../app_state/account_entry.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { Device } from '../../platform/device.ts';
import { ToastCenter, toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { syncErrorMessage } from '../result_codes.ts';
import { signedInUsers } from '../session/fixtures/signed_in_users.ts';
import { type SampleChange, type SampleOptions, sampleOverview } from '../unsent/fixtures/sample_overview.ts';
import { syncOverviewKey } from '../unsent/sync_overview.ts';
import { sampleAccount } from './fixtures/sample_account.ts';
import { sampleCloud } from './fixtures/sample_cloud.ts';
import { syncNowFromPanel } from './sync_now.ts';
import { SyncPanelState } from './sync_panel.ts';
import { syncQueueEntryKindLabel, syncQueueEntryTargetName } from './waiting_change.ts';

const clock = new ManualClock(1_750_000_000_000);
/**
 * As daysSince it makes lastPullAt null, which stands for no pull so far.
 */
const never = Number.POSITIVE_INFINITY;

function openPanel(changes: readonly SampleChange[], pullNotice: string | null = null, daysSince = 0) {
  const lastPullAt = daysSince === never ? null : DateTime.fromInstant(clock.instant).addDays(-daysSince);
  const options = { clock, users: signedInUsers(), changes, pullNotice, lastPullAt };
  const { overview, arrive } = sampleOverview(options);
  const services = new Services()
    .provide(deviceKey, { clock } as unknown as Device)
    .provide(accountEntryKey, sampleAccount())
    .provide(syncOverviewKey, overview);
  const panel = new SyncPanelState({ services, onLeft() {} });
  // The rows are empty until start() has run, so the panel is attached before anything is read.
  panel.attach(() => {});
  const texts = () => panel.rows.map(entry => `${entry.entityId}: ${panel.statusOf(entry).text}`);
  return { panel, overview, arrive, texts };
}

/**
 * A null code counts as 0 in the title, which fits neither the network nor the service text.
 */
const failed = (title: string, errorCode: number | null): SampleChange => ({
  title,
  errorCode,
  errorMessage: '没有成功',
});

// The order of the title's checks shows here: 503 with -100 is a network problem, 503 with 405 a
// service problem, null with 405 just a count of 2. A notice goes before the code -100.
test.each<[string, readonly SampleChange[], notice?: string, daysSince?: number]>([
  ['已开启的内容已同步', []],
  ['同步中 (2)', [{ title: 'a', isSending: true, errorMessage: '没有成功' }, failed('b', 503)]],
  ['存在失败任务 (2)', [failed('a', null), failed('b', 405)]],
  ['网络异常，将自动重试', [failed('a', 503), failed('b', -100)]],
  ['云服务异常，将自动重试', [failed('a', 503), failed('b', 405)]],
  ['同步需要处理', [failed('a', -100)], '部分待办暂未处理'],
  // Nothing waits: who is offline misses nothing here.
  ['已开启的内容已同步', [], '网络连接失败，请检查网络后自动重试'],
  ['已开启的内容已同步', [], '批量拉取超时(30s)'],
  // The first pull of all is missed.
  ['同步需要处理', [], '批量拉取超时(120s)', never],
  // After days without an answer others may have written much.
  ['同步需要处理', [], '网络连接失败，请检查网络后自动重试', 2],
])('%s', (title, changes, notice, daysSince) => {
  expect(openPanel(changes, notice, daysSince).panel.title).toBe(title);
});

test('a row tells what becomes of it, and counts the seconds', () => {
  const tried = (title: string, seconds: number, errorMessage: string | null): SampleChange => ({
    ...{ title, errorMessage, retryCount: 1 },
    nextRetryTime: DateTime.fromInstant(clock.instant + seconds * 1000),
  });
  // 0.4 seconds truncate to 0 and are raised to 1; 10,800 seconds are 180 minutes, so 3 hours. A
  // time in the past adds no countdown, and without an error message the countdown stands alone.
  const { texts } = openPanel([
    { title: 'new' },
    tried('soon', 0.4, syncErrorMessage(-100)),
    tried('late', 10_800, '没有成功'),
    tried('past', -1, '没有成功'),
    tried('quiet', 5, null),
  ]);
  expect(texts()).toEqual([
    'new: 排队中',
    'soon: 网络连接失败，1秒后自动重试',
    'late: 没有成功，3小时后自动重试',
    'past: 没有成功',
    'quiet: 5秒后自动重试',
  ]);
});

test('no row moves away while a pointer or a finger is on one', () => {
  const { panel, arrive, texts } = openPanel([{ title: 'a' }, { title: 'b' }, { title: 'c' }]);
  panel.hold();
  // The change leaves the queue, but its row stays and reads as done until release() reloads the
  // rows.
  arrive('a');
  expect(texts()).toEqual(['a: 已完成', 'b: 排队中', 'c: 排队中']);
  panel.release();
  expect(texts()).toEqual(['b: 排队中', 'c: 排队中']);
});

// Empty parts of a place are dropped, a deleted record can take its title from `previous`, and the
// word for an untitled one depends on its kind.
test.each<[SampleChange, name: string, kind: string]>([
  [{ title: '看牙', place: ['我的日历', '个人'] }, '看牙', '日程 · 我的日历 · 个人'],
  [{ title: '看牙', place: ['', '个人'] }, '看牙', '日程 · 个人'],
  [{ title: '', entityType: 'note' }, '无标题', '便签'],
  [{ title: 'x', operationType: 'delete', entityType: 'todoList' }, '(清单已删除)', '待办清单'],
  [{ title: 'x', operationType: 'delete', previous: '{"title":"看牙"}' }, '看牙 (日程已删除)', '日程'],
  [{ title: '', entityType: 'course' }, '课程调整', '课程表'],
  [{ title: '', entityType: 'recordTag' }, '默认分组', '追踪标签'],
])('%j is called %s', (change, name, kind) => {
  const { panel, overview } = openPanel([change]);
  const [entry] = panel.rows;
  const names = entry && [
    syncQueueEntryTargetName(overview.changes, entry),
    syncQueueEntryKindLabel(overview.changes, entry),
  ];
  expect(names).toEqual([name, kind]);
});

// A last pull at the clock's own instant gets the request refused; one 15 seconds earlier lets it
// through.
test.each<[string, Partial<SampleOptions>]>([
  ['云同步已关闭', { isPaused: true }],
  ['刚刚已尝试同步，请稍后再刷新', { lastPullAt: clock.now }],
  ['部分待办暂未处理', { pullNotice: '部分待办暂未处理' }],
  // The last pull was a while ago, and nothing is wrong.
  ['', { lastPullAt: DateTime.fromInstant(clock.instant - 15_000) }],
])('立即更新 says "%s"', async (text, options) => {
  const toasts = new ToastCenter(clock, () => null);
  const services = new Services().provide(deviceKey, { clock } as unknown as Device);
  await syncNowFromPanel(sampleCloud(services, options).provide(toastCenterKey, toasts));
  // A message lands in one of two slots, so both are read. The empty text means that neither holds
  // one.
  expect(toasts.overlayToast.value?.text ?? toasts.toast.value?.text ?? '').toBe(text);
});
