/** The name of an imported term whose own name another term has already: 秋季（导入）, 秋季（导入 2）. */
export function importedName(name: string, number: number): string {
  return `${name}（导入${number > 1 ? ` ${number}` : ''}）`;
}

export function nameBeforeImport(name: string): string {
  return name.replaceAll(/（导入(?: \d+)?）/gu, '');
}
