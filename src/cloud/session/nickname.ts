import { decodeBase64Text } from '../../base/text/base64.ts';

/** Decodes a name that some ways of signing in give as Base64. Null for a name as it stands. */
export function decodeNickname(text: string): string | null {
  try {
    const decoded = new TextDecoder('utf-8', { fatal: true, ignoreBOM: true }).decode(decodeBase64Text(text));
    // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what no name has.
    if (decoded.trim() === '' || /[\0-\x1f\ufffd]/.test(decoded)) return null;
    // "LiNa" and "6666" would be Base64 as well. Nobody is called "TGlseQ==", or what gives several Chinese characters.
    const isEncoded = text.endsWith('=') || (/^\p{Script=Han}{2}/u.test(decoded) && /[a-z]/i.test(text));
    return isEncoded ? decoded : null;
  } catch {
    return null;
  }
}
