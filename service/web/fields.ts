import { isJsonObject } from '../../src/base/text/json_object.ts';
import { badForm, invalid, Refusal } from './refusal.ts';

/** The two ways to reach a user, and to sign in. */
export type Channel = 'email' | 'phone';

const addressForms: Readonly<Record<Channel, RegExp>> = {
  // Nothing that a mail server could take for a second address or a line of its own.
  email: /^[^\s@,;:<>()[\]\\"\p{Cc}]{1,64}@[^\s@,;:<>()[\]\\"\p{Cc}]+\.[^\s@,;:<>()[\]\\"\p{Cc}]+$/u,
  phone: /^1\d{10}$/,
};

/** The end of the year 9999. */
const lastInstant = 253_402_300_799_999;

/** What came with a request. Whatever is not as it should be is refused. */
export class Fields {
  constructor(
    /** As they came. */
    readonly values: Readonly<Record<string, unknown>>,
  ) {}

  has(name: string): boolean {
    return this.values[name] !== undefined && this.values[name] !== null;
  }

  /** Without white space at its ends. */
  text(name: string, most = 200): string {
    const text = String(this.has(name) ? this.scalar(name) : '').trim();
    if (text.length > most || /\p{Cc}/u.test(text)) throw new Refusal(invalid);
    return text;
  }

  integer(name: string): number {
    const text = this.text(name);
    const number = Number(text);
    if (!/^-?\d+$/.test(text) || !Number.isSafeInteger(number)) throw new Refusal(invalid);
    return number;
  }

  /** Milliseconds since 1970, as far as calendars write dates. */
  instant(name: string): number {
    const instant = this.integer(name);
    if (Math.abs(instant) > lastInstant) throw new Refusal(invalid);
    return instant;
  }

  /** What a user has written, of any length and on several lines. */
  words(name: string): string {
    const value = this.values[name];
    return typeof value === 'string' ? value.replace(/\p{Cs}|[^\P{Cc}\t\n]/gu, '').trim() : '';
  }

  /** Only what was clearly said is true. */
  flag(name: string): boolean {
    return this.values[name] === true;
  }

  /** The fields of an object among them. */
  part(name: string): Fields {
    return Fields.of(this.values[name]);
  }

  static of(value: unknown): Fields {
    if (!isJsonObject(value)) throw new Refusal(badForm);
    return new Fields(value);
  }

  /** All of it, as it came. */
  toJson(): string {
    return JSON.stringify(this.values);
  }

  list(name: string): readonly unknown[] {
    const list = this.values[name];
    if (!Array.isArray(list)) throw new Refusal(badForm);
    return list;
  }

  address(channel: Channel, name: string = channel): string {
    const address = this.matching(name, addressForms[channel]);
    // One mailbox has one address, however it was typed.
    return address.toLowerCase();
  }

  /** Up to 30 characters, as the user counts them. */
  nickName(): string {
    const name = this.text('nick_name');
    if ([...name].length > 30) throw new Refusal(invalid);
    return name;
  }

  code(): string {
    return this.matching('code', /^\d{6}$/);
  }

  password(name = 'password'): string {
    return this.matching(name, /^[\da-f]{32}$/i).toLowerCase();
  }

  private matching(name: string, form: RegExp): string {
    const text = this.text(name, 254);
    if (!form.test(text)) throw new Refusal(invalid);
    return text;
  }

  private scalar(name: string): unknown {
    const value = this.values[name];
    if (typeof value === 'object') throw new Refusal(invalid);
    return value;
  }
}
