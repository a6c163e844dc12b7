/*
 * Wires the account code to a real test service and a test device, without drawing pages. The
 * service comes first, because the device and the user manager are both given its address. Toasts
 * and opened pages are recorded in memory, and the same instances go into `services`, so a test
 * can read back what a state did through them. Whoever starts the app must dispose of it.
 */
import { createTestDevice } from '../../host/testing/test_device.ts';
import { deviceKey } from '../../src/app_state/device_services.ts';
import { noEffects } from '../../src/app_state/effects.ts';
import { type PageKey, type PageOpener, pageOpenerKey } from '../../src/app_state/page_opener.ts';
import { Services } from '../../src/app_state/services.ts';
import { AppSettings } from '../../src/app_state/settings/app_settings.ts';
import { UserManager, userManagerKey } from '../../src/cloud/session/user_manager.ts';
import { ToastCenter, toastCenterKey } from '../../src/ui_common/feedback/toast_center.ts';
import type { ViewState } from '../../src/ui_common/state/view_state.ts';
import { TestService } from '../servers/test_service.ts';

export const anna = 'anna@example.com';

/** Pages that were opened, with what they were opened with. */
class OpenedPages implements PageOpener {
  /**
   * Keyed by page name: opening a page again replaces its earlier input.
   */
  readonly inputs = new Map<string, unknown>();

  canOpen(): boolean {
    return true;
  }

  open<Input>({ name }: PageKey<Input>, input?: Input): void {
    this.inputs.set(name, input);
  }

  /**
   * Gives undefined both for a page never opened and for one opened without input; `inputs.has`
   * tells them apart. The cast checks nothing.
   */
  inputOf<Input>({ name }: PageKey<Input>): Input {
    return this.inputs.get(name) as Input;
  }
}

/** Starts an app in which nobody is signed in, and its service. */
export async function startAccountApp() {
  const service = await TestService.start();
  const device = await createTestDevice({ service: service.address });
  const settings = new AppSettings(device.preferences, device.clock);
  const users = new UserManager({ device, address: service.address, settings, effects: noEffects });
  const toasts = new ToastCenter(device.clock, () => null);
  const pages = new OpenedPages();
  const services = new Services()
    .provide(deviceKey, device)
    .provide(userManagerKey, users)
    .provide(toastCenterKey, toasts)
    .provide(pageOpenerKey, pages);
  return {
    ...{ service, device, users, services, pages },
    /** What the user was last told. */
    get told() {
      // A getter, so each read sees the current toast; undefined when there is none.
      return toasts.overlayToast.value?.text;
    },
    /** Attaches a state, as when its page is opened. */
    show<State extends Pick<ViewState, 'attach'>>(state: State): State {
      state.attach(() => {});
      return state;
    },
    // Runs in reverse of the start: pending writes end while device and service still exist.
    async [Symbol.asyncDispose]() {
      await users.finishWrites();
      await device.dispose();
      await service[Symbol.asyncDispose]();
    },
  };
}

export type AccountApp = Awaited<ReturnType<typeof startAccountApp>>;
