/** The place of a web address within a text, in UTF-16 code units. */
export interface UrlSpan {
  readonly start: number;
  readonly end: number;
  readonly url: string;
}

/**
 * A web address ends at white space, brackets and quotes. Chinese writes no blank before its punctuation, so it ends
 * there too; other characters beyond ASCII belong to it.
 */
const addressPattern =
  /(?:https?:\/\/|www\.)(?=[\p{L}\p{N}])[^\s<>()[\]{}"'`、。〈〉《》「」『』【】〔〕〖〗！＂＇（），．：；？［］｛｝｜～“”‘’—…]+/giu;

const beforeBareAddress = /[\s([{<"'（【「『]$/;

const trailingPunctuation = '.,;:!?)，。；：！？）】」』';

const longestImageUrl = 32_768;

export function findUrlSpansInText(text: string): readonly UrlSpan[] {
  return [...text.matchAll(addressPattern)].flatMap(({ 0: found, index: start }) => {
    const isBare = /^www/i.test(found);
    if (isBare && start > 0 && !beforeBareAddress.test(text.slice(start - 1, start))) return [];
    const url = stripTrailingLinkPunctuation(found);
    return [{ start, end: start + url.length, url }];
  });
}

/** The full address for one as people write it, which may lack its scheme. */
export function normalizeLinkUrl(address: string): string {
  const url = stripTrailingLinkPunctuation(address.trim());
  return /^https?:\/\//i.test(url) ? url : `https://${url}`;
}

function stripTrailingLinkPunctuation(text: string): string {
  let end = text.length;
  while (end > 0 && trailingPunctuation.includes(text.charAt(end - 1))) end--;
  return text.slice(0, end);
}

/**
 * The address of an outside picture in a note, or null when it must not be loaded. The text itself is tested: the URL
 * class would repair "https:///a.png" into another address.
 */
export function sanitizeNoteLinkUrl(value: unknown): string | null {
  if (typeof value !== 'string') return null;
  const url = value.trim();
  const isAcceptable =
    url.length <= longestImageUrl &&
    /^https?:\/\/[^/?#@:][^/?#@]*(?:[/?#]|$)/i.test(url) &&
    // biome-ignore lint/suspicious/noControlCharactersInRegex: they are what must not be there.
    !/[\s\0-\x1f<>"\\]/.test(url) &&
    URL.canParse(url);
  return isAcceptable ? url : null;
}
