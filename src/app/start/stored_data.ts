import { appMomentsKey } from '../../app_state/app_moments.ts';
import { dataNoticesKey } from '../../app_state/data_notices.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';

const toldKey = 'told_of_clearing';

/**
 * Asks the browser to keep what the app stores in it. Where it refuses, the user hears once that an account keeps the
 * data safe.
 */
export function keepStoredData(services: Services, askBrowser: () => Promise<boolean>): void {
  const { abilities, preferences } = services.get(deviceKey);
  if (abilities.keepsData) return;
  services.get(appMomentsKey).join('StoredData', {
    async started() {
      const isSafe = (await askBrowser()) || services.find(userManagerKey)?.isSignedIn;
      const wasTold = preferences.getBool(toldKey);
      if (isSafe || wasTold) return;
      // At the first start there is nothing to lose yet, and much else to read.
      const isFirst = wasTold === null;
      const sentence = '浏览器空间不足时可能会清除这里的内容，登录账号后才不会丢失';
      if (!isFirst) services.get(dataNoticesKey).tell('clearing', sentence);
      await preferences.write({ [toldKey]: !isFirst });
    },
  });
}
