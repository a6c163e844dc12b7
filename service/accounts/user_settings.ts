/*
 * Lays stored and changed settings over a table of defaults, which also decides which fields a
 * request may change and whether they are numbers or text.
 */
import type { Fields } from '../web/fields.ts';
import { invalid, Refusal } from '../web/refusal.ts';

const switches = ['email_notify', 'sms_notify', 'weixin_notify', 'app_notify', 'birthday_is_lunar'] as const;

/** The settings of a new user. */
const defaults = {
  email_notify: 0,
  sms_notify: 0,
  weixin_notify: 0,
  app_notify: 1,
  birthday: '',
  birthday_is_lunar: 0,
  weixin_create_event_category_remote_id: 0,
  weixin_create_todo_list_remote_id: 0,
  weixin_create_todo_list_name: '',
  weixin_create_todo_priority: 0,
};

export type UserSettings = typeof defaults;

export function readUserSettings(stored: string): UserSettings {
  // Settings that were never stored take their default: `{}` gives `app_notify` 1 and the other
  // switches 0.
  return { ...defaults, ...JSON.parse(stored) };
}

/** Reads the settings that a request changes. */
export function readChangedSettings(fields: Fields): Partial<UserSettings> {
  const names = Object.keys(defaults).filter(name => fields.has(name)) as (keyof UserSettings)[];
  const changed: Partial<UserSettings> = Object.fromEntries(
    names.map(name => [name, typeof defaults[name] === 'number' ? fields.integer(name) : fields.text(name)]),
  );
  // A missing switch is `undefined` and passes, as a request may change just some settings.
  const isWrongSwitch = switches.some(name => ![undefined, 0, 1].includes(changed[name]));
  // Empty text passes and clears the birthday.
  const isDate = /^(\d{4}-\d{2}-\d{2})?$/.test(changed.birthday ?? '');
  if (names.length === 0 || isWrongSwitch || !isDate) throw new Refusal(invalid);
  return changed;
}
