import { Debouncer } from '../../base/async/debouncer.ts';
import { SerialQueue } from '../../base/async/serial_queue.ts';
import { ChangeNotifier, RevisionCounter } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { PreferenceChanges, Preferences, PreferenceValue } from '../../platform/preferences.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { type ChangeEffects, noEffects } from '../effects.ts';
import type { CloudSyncModule } from '../enumerations.ts';
import { ServiceKey } from '../services.ts';
import { defaultNavigationTabs } from './navigation_tabs.ts';
import { readOlderSettings } from './older_settings.ts';
import {
  appearanceSettings,
  calendarDisplaySettings,
  type SettingName,
  type SettingValues,
  settingNames,
  settingsTable,
  shownSettings,
  syncSettings,
} from './settings_table.ts';

/** Gives the class one field for each setting; `loadSettings` sets their values. */
const SettingFields = class {} as new () => SettingValues;

/**
 * What the user has chosen and what forms remember, as plain fields. `change` sets some of them, tells those whom it
 * concerns and saves soon after.
 */
export class AppSettings extends SettingFields {
  /** Notifies of settings that something on the screen shows, except for theme and colours. */
  readonly settingsChanges = new ChangeNotifier();
  /** Rises with every change of a setting, for pages that show the settings themselves. */
  readonly settingsRevision = new RevisionCounter();
  readonly calendarDisplayRevision = new RevisionCounter();
  readonly themeRevision = new RevisionCounter();
  readonly syncScopeRevision = new RevisionCounter();

  /** What the preferences hold, so that a save writes only what differs and leaves a damaged value in place. */
  private readonly saved = new Map<SettingName, string>();
  private readonly saves = new SerialQueue();
  private readonly saveSoon: Debouncer;
  private hasFailed = false;

  constructor(
    private readonly preferences: Preferences,
    clock: Clock,
    private readonly effects: Pick<ChangeEffects, 'writeFailed'> = noEffects,
  ) {
    super();
    this.saveSoon = new Debouncer(clock, 300, () =>
      this.saveAllSettings().catch(error => console.error('[AppSettings] 保存设置失败:', error)),
    );
    this.loadSettings();
  }

  /** Reads all settings anew, but keeps what was changed here and is not saved yet. */
  loadSettings(): void {
    const older = readOlderSettings(this.preferences);
    for (const name of settingNames) this.load(name, older);
    this.replaceFormerTabs();
    this.syncScopeRevision.increment();
    this.notifyCalendarDisplayChanged();
  }

  /** Writes what has changed. Fails when it cannot be stored; the next save tries again. */
  saveAllSettings(): Promise<void> {
    this.saveSoon.cancel();
    return this.saves.run(async () => {
      const unsaved = settingNames.filter(name => this.isUnsaved(name));
      if (unsaved.length === 0) return;
      const values = unsaved.map(name => [name, this.storedForm(name)] as const);
      const changes = this.preferencesOf(unsaved);
      // A write that is reported as failed may have been stored. So until it succeeds, the stored value counts as
      // unknown.
      for (const name of unsaved) this.saved.set(name, '');
      await this.write(changes);
      for (const [name, value] of values) this.saved.set(name, JSON.stringify(value));
    });
  }

  /** These settings in the form in which the preferences have them. */
  preferencesOf(names: readonly SettingName[]): PreferenceChanges {
    return Object.fromEntries(names.map(name => [settingsTable[name].key ?? name, this.storedForm(name)]));
  }

  scheduleSettingsSave(): void {
    this.saveSoon.schedule();
  }

  /** Sets some settings: `settings.change({ weekStart: 7 })`. */
  change(values: Partial<SettingValues>): void {
    const names = settingNames.filter(name => name in values);
    const before = names.map(name => JSON.stringify(this.storedForm(name)));
    Object.assign(this, values);
    const changed = names.filter((name, at) => JSON.stringify(this.storedForm(name)) !== before[at]);
    if (changed.length === 0) return;

    const isAmong = (group: object) => changed.some(name => name in group);
    if (isAmong(syncSettings)) this.syncScopeRevision.increment();
    if (isAmong(appearanceSettings)) this.notifyAppearanceChanged();
    if (isAmong(calendarDisplaySettings)) this.notifyCalendarDisplayChanged();
    else if (isAmong(shownSettings) || isAmong(syncSettings)) this.notifySettingsChanged();
    else this.settingsRevision.increment();
    this.scheduleSettingsSave();
  }

  /** Called after a change of what the calendar's views draw. */
  notifyCalendarDisplayChanged(): void {
    this.calendarDisplayRevision.increment();
    this.notifySettingsChanged();
  }

  notifySettingsChanged(): void {
    this.settingsRevision.increment();
    this.settingsChanges.notify();
    this.scheduleSettingsSave();
  }

  /** Called after a change of theme mode, colour preset or image theme. */
  notifyAppearanceChanged(): void {
    this.settingsRevision.increment();
    this.themeRevision.increment();
    this.scheduleSettingsSave();
  }

  isSyncScopeEnabled(module: CloudSyncModule): boolean {
    return this.cloudSyncModules[module] ?? true;
  }

  setSyncScopeEnabled(module: CloudSyncModule, isEnabled: boolean): void {
    this.change({ cloudSyncModules: { ...this.cloudSyncModules, [module]: isEnabled } });
  }

  get widgetsShowOtherMonth(): boolean {
    return this.widgetAppearance.showOtherMonth ?? this.showOtherMonthDates;
  }

  /** Whether tools outside the app may read and change the user's data. */
  get localAutomationOptIn(): boolean {
    const { preferences } = this;
    return (
      preferences.getBool('localAutomationOptIn') ??
      (preferences.getBool('enableMcpTools') === true || preferences.getBool('enableCliTools') === true)
    );
  }

  private async write(changes: PreferenceChanges): Promise<void> {
    try {
      await this.preferences.write(changes);
      this.hasFailed = false;
    } catch (error) {
      // The user is told only once: it may take hours until the disk has room again, and each change tries to save.
      if (!this.hasFailed) {
        this.hasFailed = true;
        const reason = error instanceof SqlError ? error : new SqlError('other', String(error));
        this.effects.writeFailed('AppSettings', reason);
      }
      throw error;
    }
  }

  private load(name: SettingName, older: Partial<SettingValues>): void {
    if (this.saved.has(name) && this.isUnsaved(name)) return;
    const { key = name, initial } = settingsTable[name];
    const stored = storedValue(this.preferences, key);
    if (stored === null) {
      Object.assign(this, { [name]: older[name] ?? initial });
    } else {
      const value = this.read(name, stored);
      if (value === null) {
        console.error(`[AppSettings] 加载设置失败: ${key}`);
        this.preferences.reportUnread(key);
      }
      Object.assign(this, { [name]: value ?? initial });
    }
    // A value that was read from an older key counts as unsaved, so that the next save writes it under its own.
    const isSettled = stored !== null || !(name in older);
    this.saved.set(name, isSettled ? JSON.stringify(this.storedForm(name)) : '');
  }

  private read(name: SettingName, stored: unknown): SettingValues[SettingName] | null {
    try {
      return settingsTable[name].read(stored);
    } catch {
      return null;
    }
  }

  private storedForm<Name extends SettingName>(name: Name): PreferenceValue | null {
    return settingsTable[name].write(this[name]);
  }

  private isUnsaved(name: SettingName): boolean {
    return JSON.stringify(this.storedForm(name)) !== this.saved.get(name);
  }

  /** Replaces the tabs of an earlier default. It does so only once, since the user may choose these very tabs later. */
  private replaceFormerTabs(): void {
    if (this.formerTabsReplaced) return;
    this.formerTabsReplaced = true;
    if (this.mobileNavTabs.join('|') === 'almanac|calendar|course|todo|record') {
      this.mobileNavTabs = defaultNavigationTabs;
    }
  }
}

function storedValue(preferences: Preferences, key: string): PreferenceValue | null {
  return (
    preferences.getBool(key) ??
    preferences.getNumber(key) ??
    preferences.getString(key) ??
    preferences.getStrings(key)
  );
}

export const appSettingsKey = new ServiceKey<AppSettings>('appSettings');
