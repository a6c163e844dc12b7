import type { Services } from '../../../app_state/services.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import type { WidgetSize } from '../kinds/widget_content.ts';

export interface WidgetDataInput {
  readonly services: Services;
  /** The time that the device's clock shows. */
  readonly now: DateTime;
  readonly size: WidgetSize;
}
