const modifiers = ['alt', 'capsLock', 'control', 'fn', 'meta', 'shift'] as const;

/** A global keyboard shortcut in its stored form. */
export interface Hotkey {
  readonly identifier: string;
  /** A logical key, or a physical one by its USB HID usage: page 7 and the key's number there. */
  readonly key: { readonly keyId: number } | { readonly usageCode: number };
  readonly modifiers: readonly (typeof modifiers)[number][];
  readonly scope: 'system' | 'inapp';
}

const keyboardPage = 0x70000;

/** Control, shift and a letter. */
export function letterHotkey(identifier: string, letter: string): Hotkey {
  return {
    identifier,
    key: { usageCode: usageOfLetter(letter) },
    modifiers: ['control', 'shift'],
    scope: 'system',
  };
}

/** Null when it names no key or an unknown scope. */
export function readHotkey(json: Readonly<Record<string, unknown>>): Hotkey | null {
  const key = readKey(json.key) ?? keyOfName(json.keyCode);
  const scope = json.scope ?? 'system';
  if (key === null || (scope !== 'system' && scope !== 'inapp')) return null;
  const pressed = Array.isArray(json.modifiers) ? json.modifiers : [];
  return {
    identifier: typeof json.identifier === 'string' ? json.identifier : crypto.randomUUID(),
    key,
    modifiers: modifiers.filter(modifier => pressed.includes(modifier)),
    scope,
  };
}

function readKey(json: unknown): Hotkey['key'] | null {
  if (typeof json !== 'object' || json === null) return null;
  if ('keyId' in json && isKeyNumber(json.keyId)) return { keyId: json.keyId };
  if ('usageCode' in json && isKeyNumber(json.usageCode)) return { usageCode: json.usageCode };
  return null;
}

function isKeyNumber(value: unknown): value is number {
  return Number.isSafeInteger(value) && Number(value) > 0;
}

/** Earlier versions stored a name, such as "keyS", "digit1" or "f5". */
function keyOfName(name: unknown): Hotkey['key'] | null {
  const [, letter, digit, functionKey] = /^(?:key([a-z])|digit(\d)|f(\d|1[0-2]))$/i.exec(String(name)) ?? [];
  if (letter) return { usageCode: usageOfLetter(letter) };
  if (digit) return { usageCode: keyboardPage + 0x1e + ((Number(digit) + 9) % 10) };
  if (functionKey) return { usageCode: keyboardPage + 0x39 + Number(functionKey) };
  return null;
}

function usageOfLetter(letter: string): number {
  return keyboardPage + 4 + letter.toLowerCase().charCodeAt(0) - 'a'.charCodeAt(0);
}
