interface ListFilterTexts {
  /** 全部, or the name of the view. */
  readonly scope: string;
  readonly group?: string | null;
  readonly tag?: string | null;
  readonly keyword?: string;
}

/** What a list is narrowed to, in one line: 星标 · 标签:工作. Null when its title says it all. */
export function filterSummary({ scope, group, tag, keyword }: ListFilterTexts): string | null {
  const parts = [
    ...(group ? [`分组:${group}`] : []),
    ...(tag ? [`标签:${tag}`] : []),
    ...(keyword ? [`关键字:"${keyword}"`] : []),
  ];
  return parts.length > 0 ? [scope, ...parts].join(' · ') : null;
}
