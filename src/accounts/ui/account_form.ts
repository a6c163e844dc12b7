import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { type AccountChanges, CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { SaveOutcome } from '../../events/operations/save_event.ts';
import { FieldForm } from '../../form_parts/drafts/field_form.ts';
import { isLocalOrPrivateHost } from '../../platform/private_hosts.ts';
import { accountSyncKey } from '../sync/account_sync.ts';
import { updateAccount } from '../sync/update_now.ts';
import { calDavPresets } from './account_kinds.ts';
import type { AccountFormInput } from './account_pages.ts';
import { addLinkedAccount } from './link_account.ts';

export interface AccountFields {
  readonly displayName: string;
  readonly server: string;
  readonly username: string;
  readonly password: string;
}

export type AccountFormField = keyof AccountFields;

/** What is said of a field that was left empty. */
const missing: Readonly<Record<AccountFormField, string>> = {
  displayName: '名称不能为空',
  server: '服务器地址不能为空',
  username: '用户名不能为空',
  password: '密码不能为空',
};

/** The form of an account at a CalDAV server. Nothing is stored before the server has let the user in. */
export class CalendarAccountFormState extends FieldForm<AccountFields> {
  /** Why the server did not let the user in. */
  error = '';
  /** Whether the user has tried to save. */
  private isChecked = false;
  private readonly id: string;

  constructor(services: Services, input: AccountFormInput) {
    const account =
      'accountId' in input ? services.get(calendarAccountManagerKey).findAccount(input.accountId) : null;
    const preset = 'preset' in input ? input.preset : 'custom';
    const { displayName, server } = calDavPresets[preset];
    super(
      services,
      { kind: `account_${preset}`, noun: '账号', id: account?.id },
      account ? fieldsOf(account) : { displayName, server, username: '', password: '' },
    );
    this.id = account?.id ?? '';
  }

  override get words(): readonly string[] {
    return [this.fields.displayName];
  }

  /** What is wrong with a field; empty where nothing is. */
  errorOf(field: AccountFormField): string {
    return this.isChecked && this.fields[field].trim() === '' ? missing[field] : '';
  }

  /** Whether the server is at home: such a one mostly has a certificate that it has made itself. */
  get isAtHome(): boolean {
    const typed = this.fields.server.trim();
    const address = typed.includes('://') ? typed : `https://${typed}`;
    if (!/^https:/i.test(address) || !URL.canParse(address)) return false;
    return isLocalOrPrivateHost(new URL(address).hostname);
  }

  protected override get isWorthKeeping(): boolean {
    return JSON.stringify(this.fields) !== JSON.stringify(this.opened);
  }

  /**
   * What was typed, without the password: that lies nowhere but with the secrets, also where it stands in an address.
   */
  protected override get draft(): JsonObject {
    const { password: _, server = '', ...typed } = this.changes;
    return { ...typed, ...(server && { server: server.replace(/^(\w+:\/\/)?[^/]*@/, '$1') }) };
  }

  protected override isSound(): boolean {
    this.isChecked = true;
    this.error = '';
    this.revision.increment();
    return Object.values(this.fields).every(text => text.trim() !== '');
  }

  protected override async store(): Promise<SaveOutcome> {
    const { services, isNew, id, fields } = this;
    const displayName = fields.displayName.trim();
    const calendars = services.get(calendarAccountManagerKey);
    const stored = isNew ? new CalendarAccount({ type: 'caldav', displayName }) : calendars.findAccount(id);
    if (!stored) return 'gone';
    if (!isNew && !this.hasNewAccess) {
      await calendars.updateAccount(id, current => current.copyWith({ displayName }));
      return 'saved';
    }
    const server = fields.server.trim();
    const typed = { displayName, server, url: server, username: fields.username.trim() };
    const found = await this.signIn(stored.copyWith(typed));
    if (!found) return 'refused';
    const account = stored.copyWith({ ...typed, ...found });
    if (isNew) await addLinkedAccount(services, account);
    else await calendars.updateAccount(id, current => current.copyWith({ ...typed, ...found }));
    // The calendars come while the user goes on.
    void updateAccount(services, account);
    return 'saved';
  }

  /** Whether the user has changed how to get in. Else the server, which may be away, is not asked. */
  private get hasNewAccess(): boolean {
    const accessOf = ({ server, username, password }: AccountFields) =>
      JSON.stringify([server.trim(), username.trim(), password]);
    return accessOf(this.fields) !== accessOf(this.opened);
  }

  private async signIn(account: CalendarAccount): Promise<AccountChanges | null> {
    const sync = this.services.get(accountSyncKey);
    const typed = this.fields.password;
    // A blank at its end is part of the password, or came along when that was pasted.
    for (const password of new Set([typed, typed.trim()])) {
      try {
        return { password, ...(await sync.signIn(account.copyWith({ password }))) };
      } catch (error) {
        console.error('[CalendarAccountForm]', error);
        this.error = await sync.describeError(account.type, error);
      }
    }
    return null;
  }
}

function fieldsOf({ displayName, server, url, username, password }: CalendarAccount): AccountFields {
  return { displayName, server: server || url, username, password };
}
