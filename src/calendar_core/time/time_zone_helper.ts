import { ServiceKey } from '../../app_state/services.ts';
import { TimeLimitError, withTimeLimit } from '../../base/async/time_limit.ts';
import { ChangeNotifier, type Listenable } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import { deviceTimeZone, setDeviceTimeZone } from '../../base/time/device_zone.ts';
import type { TimeZonePort } from '../../platform/time_zone.ts';
import { findZone, isZoneName } from './zone_database.ts';

const answerLimit = 2_000;

export const timeZoneHelperKey = new ServiceKey<TimeZoneHelper>('TimeZoneHelper');

/** Keeps `deviceTimeZone()` the zone that the device is set to. Without an answer it stays what it was: UTC at first. */
export class TimeZoneHelper {
  private hasBegun = false;
  private isFromDevice = false;
  private readonly zoneChanges = new ChangeNotifier();

  constructor(
    private readonly port: TimeZonePort,
    private readonly clock: Clock,
  ) {}

  /** Tells that the device was set to another zone. `deviceTimeZone()` is that zone already. */
  get changes(): Listenable {
    return this.zoneChanges;
  }

  get currentTimeZoneName(): string {
    return deviceTimeZone().name;
  }

  /** The zone that the device has told. Empty when it did not. */
  get deviceTimeZoneName(): string {
    return this.isFromDevice ? this.currentTimeZoneName : '';
  }

  /** Reads the zone of the device, and follows it from now on. Never fails. */
  async init(): Promise<void> {
    if (!this.hasBegun) this.port.changes.listen(() => this.readDeviceZone());
    this.hasBegun = true;
    await this.readDeviceZone();
  }

  /** The zones that the pickers offer, sorted. The device takes a while to list them. */
  async availableZoneNames(): Promise<readonly string[]> {
    const offered = await this.ask('getAvailableTimezones', this.port.availableNames());
    const known = offered?.filter(isZoneName) ?? [];
    return [...new Set([...known, this.currentTimeZoneName])].sort();
  }

  private async readDeviceZone(): Promise<void> {
    const name = await this.ask('getLocalTimezone', this.port.currentName(), ', using fallback');
    const rules = findZone(name ?? '');
    if (!rules) return;
    this.isFromDevice = true;
    if (rules === deviceTimeZone()) return;
    setDeviceTimeZone(rules);
    this.zoneChanges.notify();
  }

  private async ask<T>(question: string, answer: Promise<T>, consequence = ''): Promise<T | null> {
    try {
      return await withTimeLimit(this.clock, answerLimit, answer);
    } catch (error) {
      const reason = error instanceof TimeLimitError ? `timeout${consequence}` : `failed: ${error}`;
      console.warn(`[TimeZoneHelper] ${question} ${reason}`);
      return null;
    }
  }
}
