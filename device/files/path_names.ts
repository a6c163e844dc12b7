import type { FileFolder } from '../../src/platform/files.ts';

/** The names that lead to a file of the app. Fails for a path that would leave its folder. */
export function namesOfPath(folder: FileFolder, path?: string): readonly string[] {
  const names = [folder, ...(path?.split('/') ?? [])];
  if (!names.every(isPlainName)) throw new Error('The path would leave the folder of the app');
  return names;
}

/**
 * Whether a name is plain by the rules of all systems, so that a data folder can move: Windows drops dots and blanks at
 * the end.
 */
function isPlainName(name: string): boolean {
  return /^[^/\\:\0]*[^/\\:\0. ]$/.test(name);
}
