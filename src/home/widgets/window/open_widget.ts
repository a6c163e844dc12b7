import { deviceKey, tickerKey } from '../../../app_state/device_services.ts';
import { changeEffectsKey } from '../../../app_state/effects.ts';
import type { Services } from '../../../app_state/services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import { dayLabelsKey } from '../../../calendar_core/festivals/day_labels.ts';
import { userManagerKey } from '../../../cloud/session/user_manager.ts';
import { agendaItemsKey } from '../../../events/range/agenda_items.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';
import { weatherServiceKey } from '../../../weather/service/weather_service.ts';
import { widgetContentOf } from '../data/widget_data.ts';
import type { WidgetContent, WidgetKind, WidgetSize } from '../kinds/widget_content.ts';
import { WidgetRefresh } from '../refresh/widget_refresh.ts';

interface OpenWidgetInput {
  readonly services: Services;
  readonly kind: WidgetKind;
  readonly size: WidgetSize;
}

/** State of a widget on the desktop. While none is open, nobody listens and nothing is worked out. */
export class OpenWidgetState extends ViewState<OpenWidgetInput> {
  /** What the widget shows; null when there is nothing to be seen. */
  content: WidgetContent | null = null;
  private readonly refresh = new WidgetRefresh(this.props.services.get(deviceKey).clock, () => this.read());

  override start(): void {
    const { services } = this.props;
    const { refresh } = this;
    this.own(() => refresh.cancel());
    this.own(
      services.get(changeEffectsKey).join({
        redrawWidgets: kind =>
          kind === 'todo' ? refresh.scheduleWidgetRefresh() : refresh.refreshWidgetsNow(),
      }),
    );
    const others = [
      // Each minute, events may be over, and the hour of the weather or the day may be another one.
      services.get(tickerKey).minutes,
      services.get(appSettingsKey).settingsChanges,
      services.get(dayLabelsKey).changes,
      services.get(weatherServiceKey).weatherRevision,
    ];
    for (const other of others) this.listen(other, () => refresh.refreshWidgetsNow());
    this.followAccount();
    this.read();
    // At the start only a part may be loaded.
    void services
      .get(agendaItemsKey)
      .whenLoaded()
      .then(() => this.isGone || refresh.refreshWidgetsNow());
  }

  /** Empties the widget while the user signs out, so that nothing of theirs stays on the screen, however that ends. */
  private followAccount(): void {
    const signingOut = this.props.services.find(userManagerKey)?.signingOut;
    if (!signingOut) return;
    this.listen(signingOut, () => {
      if (signingOut.value) this.update(() => (this.content = null));
      this.refresh.setWidgetRefreshDeferred(signingOut.value);
      this.refresh.refreshWidgetsNow();
    });
  }

  /** Works out the content. When that fails, the widget stays as it is: the next change or minute tries again. */
  private read(): void {
    const { services, kind, size } = this.props;
    try {
      const content = widgetContentOf(services, kind, size);
      this.update(() => (this.content = content));
    } catch (error) {
      console.error('[OpenWidget]', error);
    }
  }
}
