/** Says which tags are chosen: 商务 且 财务, or the first two of more. */
export function describeTagSelection(matchMode: 'any' | 'all', names: readonly string[]): string {
  const rest = names.length > 2 ? ` 等${names.length}个` : '';
  return names.slice(0, 2).join(matchMode === 'all' ? ' 且 ' : ' 或 ') + rest;
}
