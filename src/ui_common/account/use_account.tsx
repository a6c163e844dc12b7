import { useContext } from 'react';
import { type AccountEntry, accountEntryKey } from '../../app_state/account_entry.ts';
import { RevisionCounter } from '../../base/change/change_notifier.ts';
import { ServicesContext } from '../state/services_context.tsx';
import { useNotifier } from '../state/use_notifier.tsx';

const noChanges = new RevisionCounter();

/**
 * The account of this device. Draws the view again when somebody signs in or out. Null without a service: then nothing
 * of accounts is shown.
 */
export function useAccount(): AccountEntry | null {
  const account = useContext(ServicesContext).find(accountEntryKey);
  useNotifier(account?.changes ?? noChanges);
  return account;
}
