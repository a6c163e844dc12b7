import { readWhole, type SettingForm } from './setting_forms.ts';

/** Which weekend days are marked 休: 1 every Saturday, 2 every Sunday, 3 big and small weeks in turn. */
export type WeekendRestType = 1 | 2 | 3;

/**
 * Makes a choice of the three consistent: big and small weeks say by themselves which days are free, so they stand
 * alone.
 */
export function normaliseWeekendRestTypes(types: readonly (number | null)[]): readonly WeekendRestType[] {
  return types.includes(3) ? [3] : ([1, 2] as const).filter(type => types.includes(type));
}

export const weekendRestTypes: SettingForm<readonly WeekendRestType[]> = {
  read: stored => (Array.isArray(stored) ? normaliseWeekendRestTypes(stored.map(readWhole)) : null),
  write: types => types.map(String),
};
