/** 秋季（导入）, 秋季（导入 2）: a term beside the one that has its name already. */
export function importedName(name: string, number: number): string {
  return `${name}（导入${number > 1 ? ` ${number}` : ''}）`;
}

export function nameBeforeImport(name: string): string {
  return name.replaceAll(/（导入(?: \d+)?）/gu, '');
}
