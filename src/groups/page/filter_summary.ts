interface ListFilterTexts {
  /** The name of the view, such as 全部 or 星标. */
  readonly scope: string;
  readonly group?: string | null;
  readonly tag?: string | null;
  readonly keyword?: string;
}

/** Says in one line what a list is narrowed to: 星标 · 标签:工作. Null when the title of the list says it all. */
export function filterSummary({ scope, group, tag, keyword }: ListFilterTexts): string | null {
  const parts = [
    ...(group ? [`分组:${group}`] : []),
    ...(tag ? [`标签:${tag}`] : []),
    ...(keyword ? [`关键字:"${keyword}"`] : []),
  ];
  return parts.length > 0 ? [scope, ...parts].join(' · ') : null;
}
