import { decodeBase64Text } from '../../base/text/base64.ts';

/** Some ways of signing in give the name as Base64. Null for a name as it stands. */
export function decodeNickname(text: string): string | null {
  // "Lily", "NICK" and "20261231" would be Base64 as well.
  if (/^([A-Za-z]?[a-z]*|[A-Z]+|\d+)$/.test(text)) return null;
  try {
    const decoded = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(decodeBase64Text(text));
    // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what no name has.
    return decoded.trim() === '' || /[\0-\x1f\ufffd]/.test(decoded) ? null : decoded;
  } catch {
    return null;
  }
}
