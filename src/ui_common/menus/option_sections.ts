import type { MenuEntry, MenuSection } from './menu_section.ts';

/** The menu of a control that holds one of several options; no value counts as the option without one. */
export function optionSections(
  options: readonly MenuEntry<string>[],
  current: string | null | undefined,
): readonly MenuSection<string>[] {
  return [{ entries: options.map(option => ({ ...option, selected: option.value === (current ?? '') })) }];
}
