import { useContext } from 'react';
import { useAccount } from '../../../ui_common/account/use_account.tsx';
import { ServicesContext } from '../../../ui_common/state/services_context.tsx';
import { cardPlanKey } from './card_plan.ts';

/** The setting for the card's shift plan. The card is drawn again when another user signs in. */
export function useCardPlanKey(): string {
  useAccount();
  return cardPlanKey(useContext(ServicesContext));
}
