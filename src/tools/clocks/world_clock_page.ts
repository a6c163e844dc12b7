/*
 * Keeps the options of the world clock page and stores them as JSON in the device's preferences. A
 * change is shown first and written after; if writing fails, the earlier options come back with an
 * error message.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { readStoredObject } from '../../base/text/stored_values.ts';
import { readPreference } from '../../platform/read_preference.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { CardOptions } from './clock_options.ts';

const optionsKey = 'world_clock_options';

/** State of the page 世界时钟, which stores its cities. */
export class WorldClockPageState extends ViewState<Services> {
  /**
   * Without stored options the empty object stands in, which gives the three default cities.
   */
  options: CardOptions = readPreference(this.preferences, optionsKey, readStoredObject) ?? {};

  private get preferences() {
    return this.props.get(deviceKey).preferences;
  }

  async change(options: CardOptions): Promise<void> {
    // Kept before the update, which replaces the options that a failed write has to restore.
    const before = this.options;
    this.update(() => {
      this.options = options;
    });
    try {
      await this.preferences.write({ [optionsKey]: JSON.stringify(options) });
    } catch {
      this.update(() => {
        this.options = before;
      });
      this.props.get(toastCenterKey).showErrorToast('保存失败，请重试');
    }
  }
}
