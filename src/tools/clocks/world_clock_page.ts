import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { decodeJsonObject } from '../../base/text/json_object.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { CardOptions } from './clock_options.ts';

const optionsKey = 'world_clock_options';

/** The cities of the page 世界时钟. */
export class WorldClockPageState extends ViewState<Services> {
  options: CardOptions = decodeJsonObject(this.preferences.getString(optionsKey)) ?? {};

  private get preferences() {
    return this.props.get(deviceKey).preferences;
  }

  async change(options: CardOptions): Promise<void> {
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
