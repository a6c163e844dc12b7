import type { DateTime } from '../../base/time/date_time.ts';
import { CalendarCategory, type CategoryChanges } from './calendar_category.ts';

export const defaultAccountId = 'default_account';
export const specialAccountId = 'special_account';
export const subscriptionAccountId = 'subscription_account';

/** Holds what has no other calendar. It cannot be deleted. */
export const defaultCategoryId = 'default_category_none';

/** Earlier versions began with a grey one, whose events looked switched off. */
const formerDefaultColor = 0xff9e9e9e;

/** The starters: calendars that everybody begins with. */
export const starterCategoryTemplates = [
  { id: defaultCategoryId, name: '默认', color: 0xff3f51b5 },
  { id: 'default_category_work', name: '工作', color: 0xff4285f4 },
  { id: 'default_category_personal', name: '个人', color: 0xff9c27b0 },
  { id: 'default_category_family', name: '家庭', color: 0xfffb8c00 },
];

/** For what shows on the calendar without being an ordinary event. */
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

/** Names that a calendar of the user's may not have. */
export const builtInCategoryIdsByName: ReadonlyMap<string, string> = new Map(
  starterCategoryTemplates.map(({ id, name }) => [name, id]),
);

export function defaultAccountCategories(now: DateTime): readonly CalendarCategory[] {
  return starterCategoryTemplates.map(values => builtIn({ ...values, accountId: defaultAccountId }, now));
}

export function specialAccountCategories(now: DateTime): readonly CalendarCategory[] {
  return specialCalendars.map(values => builtIn({ ...values, accountId: specialAccountId }, now));
}

/** Without what was changed since, as all devices have it. Null: the user has made it. */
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

/** The cloud does not know it, but the user has given it a name or a colour: nobody else may delete it. */
export function hasOwnLook(category: CalendarCategory): boolean {
  const { name, color } = categoryAsItCame(category) ?? category;
  return category.remoteId.trim() === '' && (name !== category.name || color !== category.color);
}

/** All devices of an account show one colour, whichever version each began with. What the user has chosen stays. */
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

/** The accounts whose calendars the product's own cloud keeps. */
export function isBuiltInAccountId(accountId: string): boolean {
  return accountId === defaultAccountId || accountId === specialAccountId;
}

/** Whether everybody has it: all others were linked by the user. */
export function isPresetAccountId(accountId: string): boolean {
  return isBuiltInAccountId(accountId) || accountId === subscriptionAccountId;
}

/** The account that a built-in calendar belongs to, by its id. */
export function ownerOfBuiltIn(categoryId: string): string | null {
  if (starterIds.has(categoryId)) return defaultAccountId;
  return specialIds.has(categoryId) ? specialAccountId : null;
}

/** The same calendar when its flags are as its place demands. */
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

/** Which starter this is. One that came from the cloud may have another id and is known by its name. */
export function canonicalBuiltInId(category: CalendarCategory): string | null {
  if (category.accountId !== defaultAccountId) return null;
  if (starterIds.has(category.id)) return category.id;
  return (category.isSystem && builtInCategoryIdsByName.get(category.name.trim())) || null;
}

/** Which of the starters that the user may delete. */
export function deletableBuiltInId(category: CalendarCategory): string | null {
  const id = canonicalBuiltInId(category);
  return id === defaultCategoryId ? null : id;
}

/** A calendar that the app itself once had. A new one may not have that name; one that has it is the user's. */
export function isDiscardedCategoryName(name: string): boolean {
  return name.trim() === '抢票';
}
