import type { DateTime } from '../../base/time/date_time.ts';
import { CalendarCategory, type CategoryChanges } from './calendar_category.ts';

export const defaultAccountId = 'default_account';
export const specialAccountId = 'special_account';
export const subscriptionAccountId = 'subscription_account';

/** The default calendar. It holds what has no other one, and cannot be deleted. */
export const defaultCategoryId = 'default_category_none';

/** Colour of the default calendar in earlier versions: a grey in which events looked switched off. */
const formerDefaultColor = 0xff9e9e9e;

/** The starters: calendars that everybody begins with. */
export const starterCategoryTemplates = [
  { id: defaultCategoryId, name: '默认', color: 0xff3f51b5 },
  { id: 'default_category_work', name: '工作', color: 0xff4285f4 },
  { id: 'default_category_personal', name: '个人', color: 0xff9c27b0 },
  { id: 'default_category_family', name: '家庭', color: 0xfffb8c00 },
];

/** Calendars for what is shown without being an ordinary event. */
const specialCalendars = [
  { id: 'default_category_todo', name: '待办事项', color: 0xff43a047 },
  { id: 'default_category_birthday', name: '生日', color: 0xffe7643d },
  { id: 'default_category_anniversary', name: '纪念日', color: 0xff3e824b },
  { id: 'default_category_countdown', name: '倒数日', color: 0xff00acc1 },
  { id: 'default_category_holiday', name: '节日', color: 0xffff6b6b, isEnabled: false },
  { id: 'default_category_solar_term', name: '节气', color: 0xff4caf50, isEnabled: false },
  { id: 'default_category_note', name: '便签', color: 0xffffb300 },
  { id: 'default_category_record', name: '追踪', color: 0xff26a69a },
  { id: 'default_category_course', name: '课程表', color: 0xff6d5ce7 },
];

const builtInTemplates: ReadonlyMap<string, CategoryChanges> = new Map(
  [...starterCategoryTemplates, ...specialCalendars].map(template => [template.id, template]),
);
const starterIds = new Set(starterCategoryTemplates.map(({ id }) => id));
export const deletableStarterIds = [...starterIds].filter(id => id !== defaultCategoryId);
const specialIds = new Set(specialCalendars.map(({ id }) => id));

/** Names that a calendar of the user's may not have, with the starters that have them. */
export const builtInCategoryIdsByName: ReadonlyMap<string, string> = new Map(
  starterCategoryTemplates.map(({ id, name }) => [name, id]),
);

export function defaultAccountCategories(now: DateTime): readonly CalendarCategory[] {
  return starterCategoryTemplates.map(values => builtIn({ ...values, accountId: defaultAccountId }, now));
}

export function specialAccountCategories(now: DateTime): readonly CalendarCategory[] {
  return specialCalendars.map(values => builtIn({ ...values, accountId: specialAccountId }, now));
}

/**
 * A built-in calendar without what was changed in it since, as all devices have it. Null for one that the user has
 * made.
 */
export function categoryAsItCame(category: CalendarCategory): CalendarCategory | null {
  const id = canonicalBuiltInId(category) ?? category.id;
  const template = builtInTemplates.get(id);
  if (!template || ownerOfBuiltIn(id) !== category.accountId) return null;
  const isFormer = id === defaultCategoryId && category.color === formerDefaultColor;
  const color = isFormer ? formerDefaultColor : template.color;
  return category.copyWith({
    isEnabled: true,
    unknownCloudFields: null,
    ...template,
    color,
    id: category.id,
  });
}

/**
 * Whether the user has given a calendar that the cloud does not know a name or a colour: nobody else may delete it
 * then.
 */
export function hasOwnLook(category: CalendarCategory): boolean {
  const { name, color } = categoryAsItCame(category) ?? category;
  return category.remoteId.trim() === '' && (name !== category.name || color !== category.color);
}

/**
 * The calendar in the colour that all devices of an account show, whichever version each began with. What the user has
 * chosen stays.
 */
export function withColorOfAccount(category: CalendarCategory): CalendarCategory {
  const { id, color, createdAt, updatedAt } = category;
  const isChosen = createdAt?.toIso() !== updatedAt?.toIso();
  return id === defaultCategoryId && color === formerDefaultColor && !isChosen
    ? category.copyWith({ color: builtInTemplates.get(id)?.color })
    : category;
}

function builtIn(values: ConstructorParameters<typeof CalendarCategory>[0], now: DateTime): CalendarCategory {
  return normalizeBuiltInFlags(new CalendarCategory({ ...values, createdAt: now, updatedAt: now }));
}

/** Whether the product's own cloud keeps the calendars of this account. */
export function isBuiltInAccountId(accountId: string): boolean {
  return accountId === defaultAccountId || accountId === specialAccountId;
}

/** Whether everybody has this account. All others were linked by the user. */
export function isPresetAccountId(accountId: string): boolean {
  return isBuiltInAccountId(accountId) || accountId === subscriptionAccountId;
}

/** The account that a built-in calendar belongs to, by its id. */
export function ownerOfBuiltIn(categoryId: string): string | null {
  if (starterIds.has(categoryId)) return defaultAccountId;
  return specialIds.has(categoryId) ? specialAccountId : null;
}

/** The calendar with the flags that its place demands; the same object when it has them. */
export function normalizeBuiltInFlags(category: CalendarCategory): CalendarCategory {
  const flags = flagsOf(category);
  if (!flags) return category;
  const { isSystem, isDeletable, isWritable } = category;
  const isNormal =
    isSystem === flags.isSystem && isDeletable === flags.isDeletable && isWritable === flags.isWritable;
  return isNormal ? category : category.copyWith(flags);
}

function flagsOf(category: CalendarCategory) {
  const { id, accountId } = category;
  if (accountId === defaultAccountId) {
    const isDefault = id === defaultCategoryId;
    const isSystem = isDefault || deletableBuiltInId(category) !== null;
    return { isSystem, isDeletable: !isDefault, isWritable: true };
  }
  const isSpecial = accountId === specialAccountId && specialIds.has(id);
  return isSpecial ? { isSystem: true, isDeletable: false, isWritable: false } : null;
}

/**
 * The id of the starter that this calendar is, or null. One that came from the cloud may have another id and is known
 * by its name.
 */
export function canonicalBuiltInId(category: CalendarCategory): string | null {
  if (category.accountId !== defaultAccountId) return null;
  if (starterIds.has(category.id)) return category.id;
  return (category.isSystem && builtInCategoryIdsByName.get(category.name.trim())) || null;
}

/** The id of the starter that this calendar is, if the user may delete it. */
export function deletableBuiltInId(category: CalendarCategory): string | null {
  const id = canonicalBuiltInId(category);
  return id === defaultCategoryId ? null : id;
}

/**
 * Whether the app itself once had a calendar of this name. A new one may not be called so; one that has the name is the
 * user's.
 */
export function isDiscardedCategoryName(name: string): boolean {
  return name.trim() === '抢票';
}
