import { decodeGbk, decodeUtf8 } from '../../../base/csv/decode_csv.ts';

/** The text of a file. Only the server of a feed may say how it is encoded. */
export function decodeIcsBytes(bytes: Uint8Array, charset: string | null = null): string {
  const unfolded = unfoldIcsBytes(bytes);
  if (charset !== null && /^(gbk|gb2312|gb18030)$/.test(charset))
    return new TextDecoder('gbk').decode(unfolded);
  if (charset === 'utf-8' || charset === 'utf8') return new TextDecoder().decode(unfolded);
  const text = decodeUtf8(unfolded) ?? (charset === null ? decodeGbk(unfolded) : null);
  return repairMisdecodedUtf8(text ?? charactersOf(unfolded));
}

/** The encoding that a Content-Type header names, or null. */
export function charsetFromContentType(contentType: string | null): string | null {
  return (
    /charset=["\s]*([^;"]+)/i
      .exec(contentType ?? '')?.[1]
      ?.trim()
      .toLowerCase() ?? null
  );
}

/** Joins folded lines before bytes become characters: many programs fold in the middle of one. */
function unfoldIcsBytes(bytes: Uint8Array): Uint8Array {
  const unfolded = new Uint8Array(bytes.length);
  let length = 0;
  let start = 0;
  const keep = (end: number) => {
    unfolded.set(bytes.subarray(start, end), length);
    length += end - start;
  };
  for (let end = bytes.indexOf(lineFeed); end >= 0; end = bytes.indexOf(lineFeed, end + 1)) {
    const next = bytes[end + 1];
    if (next !== blank && next !== tab) continue;
    keep(bytes[end - 1] === carriageReturn ? end - 1 : end);
    start = end + 2;
  }
  keep(bytes.length);
  return unfolded.subarray(0, length);
}

const lineFeed = 10;
const carriageReturn = 13;
const blank = 32;
const tab = 9;

/** Repairs Chinese text in UTF-8 that somebody took for single bytes and encoded once more. */
function repairMisdecodedUtf8(text: string): string {
  const ratio = chineseCharacterRatio(text);
  if (ratio > 0.02 || !/[åæçøéðþ]/.test(text)) return text;
  const repaired = new TextDecoder().decode(Uint8Array.from(text, character => character.charCodeAt(0)));
  return chineseCharacterRatio(repaired) > ratio ? repaired : text;
}

function chineseCharacterRatio(text: string): number {
  return (text.match(/[\u4e00-\u9fa5]/g)?.length ?? 0) / Math.max(text.length, 1);
}

/** The bytes as a text, each as the character of the same number. */
function charactersOf(bytes: Uint8Array): string {
  return Array.from(bytes, byte => String.fromCharCode(byte)).join('');
}
