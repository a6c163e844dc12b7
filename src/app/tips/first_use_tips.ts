import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import type { MenuIcon } from '../../ui_common/menus/menu_section.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { HomePageState } from '../shell/home_page.ts';

const shownKey = 'onboarding_shown_v1';
/** How long to wait until the first page has come to rest, in milliseconds. */
const delay = 1_200;

export interface CoachTip {
  /** The selector of the control that the tip is about. */
  readonly selector: string;
  readonly icon: MenuIcon;
  readonly title: string;
  readonly body: string;
  /** The side of the window on which the card with the text stands. */
  readonly placement: 'top' | 'bottom';
  /** How far the light reaches around the control, in pixels. */
  readonly padding: number;
}

export interface FirstUseTipsProps {
  readonly services: Services;
  readonly home: Pick<HomePageState, 'mayShowTips'>;
  /** The tips whose controls are in sight. */
  readonly findTips: () => readonly CoachTip[];
}

/**
 * State of the tips, which show a new user the few things that nobody would guess. Whatever comes between puts them off
 * to the next start.
 */
export class FirstUseTipsState extends ViewState<FirstUseTipsProps> {
  tips: readonly CoachTip[] = [];
  stepIndex = 0;
  private readonly layers = this.props.services.get(openLayersKey);
  private leaveLayer: Cancel = () => {};

  override start(): void {
    const { clock, preferences, isDemo } = this.device;
    // The examples are those of somebody who has used the app for long, and needs no tips.
    const isNewUser = !isDemo && !preferences.getBool(shownKey);
    if (isNewUser) this.own(clock.after(delay, () => this.showFirstUseTips()));
    this.own(() => this.putOff());
  }

  get tip(): CoachTip | undefined {
    return this.tips[this.stepIndex];
  }

  get isLast(): boolean {
    return this.stepIndex === this.tips.length - 1;
  }

  advanceGuide(): void {
    if (this.isLast) this.finishGuide();
    else this.update(() => this.stepIndex++);
  }

  /** Ends the tips for good. */
  finishGuide(): void {
    if (!this.tip) return;
    this.putOff();
    this.device.preferences
      .write({ [shownKey]: true })
      .catch(error => console.error('[FirstUseTips]', error));
    this.props.services.get(usageEventsKey).record('onboarding_complete');
  }

  /** Ends the tips for now. They begin anew with the next start. */
  putOff(): void {
    this.leaveLayer();
    this.update(() => {
      this.tips = [];
    });
  }

  private get device() {
    return this.props.services.get(deviceKey);
  }

  private showFirstUseTips(): void {
    const { layers } = this;
    const { home } = this.props;
    if (layers.depth > 0 || !home.mayShowTips) return;
    home.mayShowTips = false;
    const tips = this.props.findTips();
    if (tips.length === 0) return;
    this.leaveLayer = layers.add(
      () => this.finishGuide(),
      () => this.putOff(),
    );
    this.listen(layers, () => layers.depth > 1 && this.putOff());
    this.update(() => {
      this.tips = tips;
    });
  }
}
