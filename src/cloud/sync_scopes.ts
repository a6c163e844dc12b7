import { type CloudSyncModule, type SyncDataType, syncDataTypeCodes } from '../app_state/enumerations.ts';
import type { AppSettings } from '../app_state/settings/app_settings.ts';

interface SyncScope {
  readonly title: string;
  readonly description: string;
  readonly dataTypes: readonly SyncDataType[];
}

/** What the user switches on and off, in the order of the settings. */
export const syncScopes: Readonly<Record<CloudSyncModule, SyncScope>> = {
  events: {
    title: '日程与重要日',
    description: '日程、分类、生日、纪念日与倒数日',
    dataTypes: ['event', 'category'],
  },
  todos: {
    title: '待办',
    description: '待办、清单、标签与清单顺序',
    dataTypes: ['todo', 'todoList', 'todoTag'],
  },
  notes: { title: '便签', description: '便签内容与相关信息', dataTypes: ['note', 'noteGroup'] },
  records: {
    title: '变迁追踪',
    description: '追踪记录、分组与标签',
    dataTypes: ['record', 'recordCategory', 'recordGroup', 'recordTag'],
  },
  courses: { title: '课程表', description: '学期、课程与课程调整', dataTypes: ['course'] },
  arrange: { title: '排班', description: '班次与排班安排', dataTypes: ['arrange'] },
  cycle: { title: '生理周期', description: '经期、每日记录与周期设置', dataTypes: ['cycle'] },
};
const scopeNames = Object.keys(syncScopes) as CloudSyncModule[];

type SyncSwitches = Pick<AppSettings, 'enableCloudSync' | 'isSyncScopeEnabled'>;

/**
 * Whether a kind of data, given by the cloud's number, is synced. What only a newer version knows has no switch of its
 * own.
 */
export function isCloudSyncEnabledForDataType(settings: SyncSwitches, code: number): boolean {
  const scope = scopeNames.find(name =>
    syncScopes[name].dataTypes.some(type => syncDataTypeCodes[type] === code),
  );
  return settings.enableCloudSync && (!scope || settings.isSyncScopeEnabled(scope));
}

export function anySyncScopeEnabled(settings: SyncSwitches): boolean {
  return scopeNames.some(name => settings.isSyncScopeEnabled(name));
}

/** What the cloud calls a kind of data in its questions and answers. */
export function wireNameOf(type: SyncDataType): string {
  return type.replace(/[A-Z]/g, letter => `_${letter.toLowerCase()}`);
}
