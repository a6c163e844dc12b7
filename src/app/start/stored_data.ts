import { appMomentsKey } from '../../app_state/app_moments.ts';
import { dataNoticesKey } from '../../app_state/data_notices.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { changeEffectsKey } from '../../app_state/effects.ts';
import type { Services } from '../../app_state/services.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { backgroundRingingKey } from '../../reminders/settings/background_ringing.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';

interface BrowserStorage {
  /** Whether the browser asks the user if it shall keep the data. Others decide by themselves. */
  readonly asksUser: boolean;
  /**
   * Whether the browser clears the data of pages that were not opened for seven days, as Safari does unless they are on
   * the home screen.
   */
  readonly clearsAfterWeek: boolean;
  isKept(): Promise<boolean>;
  /** Asks the browser to keep the data. False when it refuses. */
  keep(): Promise<boolean>;
}

const toldKey = 'told_of_clearing';
/**
 * How long to wait after the first save, in milliseconds: the user may have more to enter, or other questions to
 * answer.
 */
const pause = 10_000;
const readingTime = 4_000;

const roomText = '浏览器空间不足时可能会清除这里的内容，登录账号后才不会丢失';
const weekText =
  '连续七天不打开，Safari 就会清除这里的内容。请登录账号，或者把日历添加到主屏幕，以后从那里打开';

/**
 * Asks the browser to keep what the app stores in it. Where it refuses, the user hears once that an account keeps the
 * data safe.
 */
export function keepStoredData(services: Services, browser: BrowserStorage): void {
  const { abilities, preferences } = services.get(deviceKey);
  if (abilities.keepsData) return;
  services.get(appMomentsKey).join('StoredData', {
    async started() {
      const isKept = await (browser.asksUser ? browser.isKept() : browser.keep());
      const isSafe = isKept || services.find(userManagerKey)?.isSignedIn;
      const wasTold = preferences.getBool(toldKey);
      if (isSafe || wasTold) return;
      // At the first start there is nothing to lose yet, and much else to read.
      const isFirst = wasTold === null;
      const tell = async () => {
        services.get(dataNoticesKey).tell('clearing', browser.clearsAfterWeek ? weekText : roomText);
        await preferences.write({ [toldKey]: true });
      };
      if (isFirst && browser.clearsAfterWeek) {
        // The user is told during the first run: by the second start the data may be gone.
        onceSaved(services, () => void tell().catch(report));
        return;
      }
      if (isFirst && browser.asksUser) {
        askOnceSaved(services, browser);
        return;
      }
      if (isFirst) await preferences.write({ [toldKey]: false });
      else await tell();
    },
  });
}

/** Has the browser ask the user once something was saved. Before that, nobody would know what the question is about. */
function askOnceSaved(services: Services, browser: BrowserStorage): void {
  const { clock, preferences } = services.get(deviceKey);
  const ask = async () => {
    if (!(await browser.keep())) await preferences.write({ [toldKey]: false });
  };
  const explain = () => {
    if (services.find(backgroundRingingKey)?.isAsking.value) {
      clock.after(pause, explain);
      return;
    }
    const sentence = '浏览器会询问能否长期保存数据，允许后，空间不足时也不会清除你的内容';
    services.get(toastCenterKey).showToast(sentence, { type: 'info', milliseconds: 2 * readingTime });
    clock.after(readingTime, () => void ask().catch(report));
  };
  onceSaved(services, explain);
}

function onceSaved(services: Services, run: () => void): void {
  const stopListening = services.get(changeEffectsKey).join({
    async queue() {
      stopListening();
      services.get(deviceKey).clock.after(pause, run);
    },
  });
}

function report(error: unknown): void {
  console.error('[StoredData]', error);
}
