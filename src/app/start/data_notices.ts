import type { DataNotices, NamedStore } from '../../app_state/data_notices.ts';
import { Debouncer } from '../../base/async/debouncer.ts';
import type { Device } from '../../platform/device.ts';
import type { DatabaseRepair } from '../../platform/sqlite.ts';
import type { UnreadData } from '../../platform/unread_data.ts';
import type { ToastCenter } from '../../ui_common/feedback/toast_center.ts';
import { cannotWriteText } from '../../ui_common/feedback/write_failure_text.ts';

/** What the user calls the files that the device keeps by itself. */
const deviceContents = { 'preferences.json': '设置', 'reminders.json': '提醒', 'secrets.json': '密码' };

const longEnoughToRead = 10_000;
/**
 * How long to wait for further unreadable data, in milliseconds. That of one store is found within moments, and the
 * next store follows.
 */
const pause = 500;
/**
 * The preference with the unreadable data that the user has heard of. It stays unreadable, and nobody wants to hear of
 * it at each start.
 */
const toldKey = 'toldUnreadData';

interface StoredData extends Pick<Device, 'saveProblem' | 'clock'> {
  readonly databases: Pick<Device['databases'], 'repairs' | 'unread'>;
  readonly preferences: Pick<Device['preferences'], 'unread' | 'getStrings' | 'write'>;
}

/** Tells the user that files were damaged, that some of the data cannot be read, or that nothing can be saved. */
export class DataNoticeToasts implements DataNotices {
  private readonly sentences = new Map<string, string>();
  private readonly toldBefore: ReadonlySet<string>;
  private stores: readonly NamedStore[] = [];

  constructor(
    private readonly data: StoredData,
    private readonly toasts: ToastCenter,
  ) {
    const { databases, preferences, clock, saveProblem } = data;
    this.toldBefore = new Set(preferences.getStrings(toldKey));
    if (saveProblem) {
      this.sentences.set('saving', cannotWriteText(saveProblem));
    }
    this.show();
    databases.repairs.listen(() => this.show());
    const tellSoon = new Debouncer(clock, pause, () => {
      if (this.newlyUnread().length > 0) this.show();
    });
    for (const found of [databases.unread, preferences.unread]) found.listen(() => tellSoon.schedule());
  }

  tell(thing: string, sentence: string): void {
    this.sentences.set(thing, sentence);
    this.show();
  }

  addStores(stores: readonly NamedStore[]): void {
    this.stores = [...this.stores, ...stores];
    // Damage that was found before can now be named.
    this.show();
  }

  tellOfNewerData(): void {
    this.tell('newer', '这些数据由更新的版本保存过，请先更新Corvel日历。数据没有改动');
  }

  tellOfFailedStart(labels: readonly string[]): void {
    // The notice about newer data has said why.
    if (this.sentences.has('newer')) return;
    const failed = this.stores.filter(({ label }) => labels.includes(label));
    const names = failed.map(({ contents }) => Object.values(contents)[0]).join('、');
    this.tell('start', `${names || '有些内容'}暂时打不开，其他功能可以照常使用`);
  }

  private show(): void {
    const replaced = this.data.databases.repairs.value.filter(({ savedRows }) => savedRows === null);
    const repairs = this.data.databases.repairs.value.filter(({ savedRows }) => savedRows !== null);
    const unread = this.newlyUnread();
    const lines = [
      ...this.sentences.values(),
      ...(replaced.length > 0
        ? [
            `已换用放进来的数据：${replaced.map(repair => this.contentOf(repair)).join('、')}。原来最后的修改保留在本机`,
          ]
        : []),
      ...(repairs.length > 0
        ? [`${repairs.map(repair => this.repairText(repair)).join('；')}。原文件保留在本机`]
        : []),
      ...(unread.length > 0 ? [`有内容无法读取：${countsOf(unread)}。原内容保留在本机`] : []),
    ];
    this.toasts.showToast(lines.join('\n'), { type: 'warning', milliseconds: longEnoughToRead });
    if (unread.length === 0) return;
    this.data.preferences
      .write({ [toldKey]: unread.map(({ key }) => key) })
      .catch(error => console.error('[DataNotices]', error));
  }

  /** All that cannot be read. Nothing if an earlier start has told of all of it. */
  private newlyUnread(): readonly Unread[] {
    const { databases, preferences } = this.data;
    const unread = [...this.listOf(databases.unread, '数据'), ...this.listOf(preferences.unread, '设置')];
    return unread.every(({ key }) => this.toldBefore.has(key)) ? [] : unread;
  }

  private listOf({ idsByPlace }: UnreadData, otherwise: string): readonly Unread[] {
    return [...idsByPlace].flatMap(([place, ids]) =>
      [...ids].map(id => ({ key: `${place} ${id}`, content: this.contents[place] ?? otherwise })),
    );
  }

  private repairText(repair: DatabaseRepair): string {
    return `${this.contentOf(repair)}文件曾经损坏，已找回 ${repair.savedRows} 条`;
  }

  private contentOf({ name }: DatabaseRepair): string {
    return this.contents[name] ?? '数据';
  }

  /** What the user calls the stored data, by file, table or preference. */
  private get contents(): Readonly<Record<string, string>> {
    return Object.assign({}, deviceContents, ...this.stores.map(({ contents }) => contents));
  }
}

interface Unread {
  readonly key: string;
  readonly content: string;
}

function countsOf(unread: readonly Unread[]): string {
  const counts = new Map<string, number>();
  for (const { content } of unread) counts.set(content, (counts.get(content) ?? 0) + 1);
  return [...counts].map(([content, count]) => `${content} ${count} 项`).join('、');
}
