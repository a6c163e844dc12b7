import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { calendarActionsKey } from '../../events/calendars/calendar_actions.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { type AccountPreset, offeredAccountKinds } from './account_kinds.ts';
import { accountFormPageKey } from './account_pages.ts';
import { linkAccount } from './link_account.ts';

export interface SelectAccountListProps {
  /** Called once the account is there, while its calendars are on their way. */
  readonly onLinked: () => void;
}

type Input = SelectAccountListProps & { readonly services: Services };

/** Knows which kinds of account can be linked, and begins that. */
export class SelectAccountListState extends ViewState<Input> {
  readonly kinds = offeredAccountKinds(this.props.services);
  private isLinking = false;

  async choose({ type, form }: AccountPreset): Promise<void> {
    const { services, onLinked } = this.props;
    if (form) services.get(pageOpenerKey).open(accountFormPageKey, { preset: form, onLinked });
    else if (type === 'system') await services.get(calendarActionsKey).importSystemCalendar?.(onLinked);
    else if ((type === 'google' || type === 'outlook') && !this.isLinking) {
      this.isLinking = true;
      await linkAccount(services, type, onLinked).finally(() => {
        this.isLinking = false;
      });
    }
  }
}
