/**
 * Scores a text by the features of Markdown found in it and judges from that whether to treat it
 * as Markdown. detectMarkdownSignals adds up the weights of the features and keeps their labels;
 * looksLikeMarkdown needs both, since some labels decide alone.
 */
export interface MarkdownSignals {
  readonly score: number;
  readonly labels: readonly string[];
}

const fence = '```';

/**
 * Tells which features of Markdown a text has. Looks at one line after the other, since patterns over all of it could
 * take hours.
 */
export function detectMarkdownSignals(text: string): MarkdownSignals {
  const lines = text.replaceAll('\r\n', '\n').trim().split('\n');
  const count = (pattern: RegExp) => lines.filter(line => pattern.test(line)).length;
  const fenceStart = text.indexOf(fence);
  const features: readonly (readonly [string, number, boolean])[] = [
    ['标题', 3, count(/^#{1,6}\s+\S/) >= 2],
    ['列表', 2, count(/^\s*(?:[-*+]|\d+[.)])\s+\S/) >= 2],
    ['任务列表', 3, count(/^\s*[-*+]\s+\[[ xX]\]\s+\S/) >= 1],
    ['引用', 2, count(/^>+\s+\S/) >= 2],
    ['代码块', 3, fenceStart >= 0 && text.includes(fence, fenceStart + fence.length)],
    ['表格', 3, count(/^\|.+\|\s*$/) >= 1 && count(/^\|?\s*:?-{3,}:?\s*(?:\|\s*:?-{3,}:?\s*)+\|?$/) >= 1],
    ['行内格式', 1, count(/\*\*.+\*\*|__.+__/) >= 1 && count(/`[^`]+`/) >= 1],
  ];
  const found = features.filter(([, , isFound]) => isFound);
  return {
    score: found.reduce((sum, [, weight]) => sum + weight, 0),
    labels: found.map(([label]) => label),
  };
}

export function looksLikeMarkdown({ score, labels }: MarkdownSignals): boolean {
  if (score >= 5 || labels.some(label => ['任务列表', '代码块', '表格'].includes(label))) return true;
  // With the deciding labels gone, 4 means two features: 列表 and 引用 (2 + 2), or 标题 and 行内格式 (3 +
  // 1).
  return score === 4 && labels.length >= 2;
}
