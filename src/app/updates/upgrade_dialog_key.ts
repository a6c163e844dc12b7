import { ServiceKey } from '../../app_state/services.ts';
import type { UpgradeInfo } from './upgrade_info.ts';

export const upgradeDialogKey = new ServiceKey<(offer: UpgradeInfo) => unknown>('upgradeDialog');
