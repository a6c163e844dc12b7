/*
 * Chooses the icon that stands for a calendar item and draws it. Festivals and solar terms are
 * looked up by title, special days by their type and other items by their category, each step
 * falling through to the next when it finds nothing. The tables are built once, when the module
 * loads. Callers first ask kindIcon or leadingIcon for an icon, where null means that none is
 * drawn, and then hand it to EntryIcon, which replaces it for tracker records.
 */
import type { SvgIconComponent } from '@mui/icons-material';
import AcUnitRounded from '@mui/icons-material/AcUnitRounded';
import AutoAwesomeOutlined from '@mui/icons-material/AutoAwesomeOutlined';
import BalanceRounded from '@mui/icons-material/BalanceRounded';
import CakeOutlined from '@mui/icons-material/CakeOutlined';
import CelebrationOutlined from '@mui/icons-material/CelebrationOutlined';
import CloudOutlined from '@mui/icons-material/CloudOutlined';
import ConstructionRounded from '@mui/icons-material/ConstructionRounded';
import DarkModeOutlined from '@mui/icons-material/DarkModeOutlined';
import DinnerDiningOutlined from '@mui/icons-material/DinnerDiningOutlined';
import EggOutlined from '@mui/icons-material/EggOutlined';
import EmojiEmotionsOutlined from '@mui/icons-material/EmojiEmotionsOutlined';
import EnergySavingsLeafOutlined from '@mui/icons-material/EnergySavingsLeafOutlined';
import EventAvailableOutlined from '@mui/icons-material/EventAvailableOutlined';
import FamilyRestroomOutlined from '@mui/icons-material/FamilyRestroomOutlined';
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import FlagOutlined from '@mui/icons-material/FlagOutlined';
import ForestOutlined from '@mui/icons-material/ForestOutlined';
import GrainRounded from '@mui/icons-material/GrainRounded';
import GrassRounded from '@mui/icons-material/GrassRounded';
import HistoryEduOutlined from '@mui/icons-material/HistoryEduOutlined';
import HomeOutlined from '@mui/icons-material/HomeOutlined';
import HourglassBottomRounded from '@mui/icons-material/HourglassBottomRounded';
import InsightsRounded from '@mui/icons-material/InsightsRounded';
import KayakingOutlined from '@mui/icons-material/KayakingOutlined';
import LandscapeOutlined from '@mui/icons-material/LandscapeOutlined';
import LightbulbOutlined from '@mui/icons-material/LightbulbOutlined';
import LocalFireDepartmentOutlined from '@mui/icons-material/LocalFireDepartmentOutlined';
import LocalFloristOutlined from '@mui/icons-material/LocalFloristOutlined';
import LocalMallOutlined from '@mui/icons-material/LocalMallOutlined';
import LocalPoliceOutlined from '@mui/icons-material/LocalPoliceOutlined';
import MedicalServicesOutlined from '@mui/icons-material/MedicalServicesOutlined';
import NightsStayOutlined from '@mui/icons-material/NightsStayOutlined';
import RiceBowlOutlined from '@mui/icons-material/RiceBowlOutlined';
import SchoolOutlined from '@mui/icons-material/SchoolOutlined';
import SpaOutlined from '@mui/icons-material/SpaOutlined';
import StickyNote2Outlined from '@mui/icons-material/StickyNote2Outlined';
import ThunderstormOutlined from '@mui/icons-material/ThunderstormOutlined';
import ToysOutlined from '@mui/icons-material/ToysOutlined';
import UmbrellaOutlined from '@mui/icons-material/UmbrellaOutlined';
import VerifiedUserOutlined from '@mui/icons-material/VerifiedUserOutlined';
import WaterDropOutlined from '@mui/icons-material/WaterDropOutlined';
import WbSunnyOutlined from '@mui/icons-material/WbSunnyOutlined';
import type { CSSProperties } from 'react';
import { holidayCategoryId, solarTermCategoryId } from '../../events/range/builtin_day_key.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { TrackerRecordIcon } from '../../trackers/look/tracker_record_icon.tsx';

/**
 * The call works above the declaration of byName because function declarations are hoisted; a
 * const arrow function in its place would throw on load. Terms without a row, such as 立秋 and 处暑,
 * get the general icon from festivalIcon.
 */
const solarTermIcons = byName([
  ['立春', GrassRounded],
  ['雨水 谷雨', UmbrellaOutlined],
  ['惊蛰', ThunderstormOutlined],
  ['春分 秋分', BalanceRounded],
  ['清明', EnergySavingsLeafOutlined],
  ['立夏 夏至', WbSunnyOutlined],
  ['小满 芒种', GrainRounded],
  ['小暑 大暑', LocalFireDepartmentOutlined],
  ['白露 寒露', WaterDropOutlined],
  ['霜降 立冬 小雪 大雪 小寒 大寒', AcUnitRounded],
  ['冬至', NightsStayOutlined],
]);

/**
 * Names are matched whole, so each spelling needs its own entry: 中秋 does not cover 中秋节. If a name
 * stood in two rows, the later one would win.
 */
const holidayIcons = byName([
  ['春节 除夕', CelebrationOutlined],
  ['小年 北方小年 南方小年', HomeOutlined],
  ['腊八节 寒食节', RiceBowlOutlined],
  ['元宵 元宵节', LightbulbOutlined],
  ['龙抬头', CloudOutlined],
  ['清明 清明节', EnergySavingsLeafOutlined],
  ['端午 端午节', KayakingOutlined],
  ['七夕 七夕节 情人节', FavoriteBorderRounded],
  ['中秋 中秋节 中元节 下元节', NightsStayOutlined],
  ['重阳 重阳节', LandscapeOutlined],
  ['国庆 国庆节 建军节 建党节 五四青年节 青年节', FlagOutlined],
  ['劳动节 五一 国际劳动节', ConstructionRounded],
  ['儿童节 六一儿童节 国际儿童节', ToysOutlined],
  ['教师节', SchoolOutlined],
  ['妇女节 国际妇女节 母亲节', LocalFloristOutlined],
  ['父亲节', FamilyRestroomOutlined],
  ['植树节 圣诞 圣诞节 平安夜', ForestOutlined],
  ['愚人节', EmojiEmotionsOutlined],
  ['警察节 中国人民警察节', LocalPoliceOutlined],
  ['消费者权益日 消费者日', VerifiedUserOutlined],
  ['护士节 中国医师节 医师节 世界艾滋病日 艾滋病日', MedicalServicesOutlined],
  ['双十一 双十一购物狂欢节 购物节', LocalMallOutlined],
  ['元旦 元旦节 跨年夜', AutoAwesomeOutlined],
  ['万圣 万圣节 万圣夜 万圣节前夜', DarkModeOutlined],
  ['复活节', EggOutlined],
  ['感恩节', DinnerDiningOutlined],
  ['国家公祭日 寒衣节', LocalFireDepartmentOutlined],
  ['香港回归 澳门回归 抗战胜利 七七事变 九一八事变 学雷锋日 学雷锋纪念日', HistoryEduOutlined],
]);

/** A map of icons by name. Names that share an icon stand in one row, with blanks between them. */
function byName(rows: readonly (readonly [names: string, icon: SvgIconComponent])[]) {
  // '春分 秋分' becomes two pairs with the same icon. The split is at each single blank, so a doubled
  // blank would add an empty name.
  return new Map(rows.flatMap(([names, icon]) => names.split(' ').map(name => [name, icon] as const)));
}

/**
 * Always returns an icon, also for names that no table knows. The flag picks the table, so a solar
 * term never gets the icon of a festival with the same name.
 */
export function festivalIcon(name: string, isSolarTerm: boolean): SvgIconComponent {
  // The table keys have no blanks around them, so a title with some would otherwise miss its row.
  const known = name.trim();
  if (isSolarTerm) return solarTermIcons.get(known) ?? SpaOutlined;
  const isMemorial = known.endsWith('纪念日');
  // The exact name goes before the ending: 学雷锋纪念日 is found in the table, while an unlisted name
  // ending in 纪念日 gets the memorial icon and any other unlisted name the general one.
  return holidayIcons.get(known) ?? (isMemorial ? HistoryEduOutlined : EventAvailableOutlined);
}

/**
 * Keyed by the type in an item's special data. The null for none lets kindIcon go on to the
 * category.
 */
export const specialDayIcons = {
  none: null,
  birthday: CakeOutlined,
  anniversary: FavoriteBorderRounded,
  countdown: HourglassBottomRounded,
} as const;

/**
 * Used by kindIcon when the special data decides nothing, and by leadingIcon for the two
 * categories it admits. An ordinary category has no row and so no icon.
 */
const categoryIcons: ReadonlyMap<string, SvgIconComponent> = new Map([
  ['default_category_birthday', CakeOutlined],
  ['default_category_anniversary', FavoriteBorderRounded],
  ['default_category_countdown', HourglassBottomRounded],
  ['default_category_note', StickyNote2Outlined],
  ['default_category_record', InsightsRounded],
  ['default_category_course', SchoolOutlined],
  ['private_cycle', WaterDropOutlined],
]);

interface EntryIconProps {
  readonly entry: ViewEntry;
  /** The icon for items of this kind. */
  readonly Icon: SvgIconComponent;
  /**
   * Goes to the tracker icon alone; other icons take their look from className and style.
   */
  readonly size: number;
  readonly className?: string | undefined;
  readonly style?: CSSProperties;
}

/** The icon of an item. Records have the icon and colour of their trackers. */
export function EntryIcon({ entry, Icon, size, ...look }: EntryIconProps) {
  // The tracker icon is found by the item's id, so the Icon passed in is not used here. Callers
  // still need a non-null one to get this far.
  if (entry.categoryId === 'default_category_record')
    return <TrackerRecordIcon itemId={entry.id} size={size} />;
  return <Icon {...look} />;
}

/** The icon of an item in a dense row. Null for todos, which have their check mark, and for ordinary events. */
export function kindIcon({ kind, title, categoryId, specialData }: ViewEntry): SvgIconComponent | null {
  if (kind === 'todo') return null;
  const isSolarTerm = categoryId === solarTermCategoryId;
  // Built-in days are told apart by their title, since all festivals share one category.
  if (isSolarTerm || categoryId === holidayCategoryId) return festivalIcon(title, isSolarTerm);
  // The type goes before the category: a birthday kept in an ordinary calendar still gets the
  // cake. Without special data the type counts as none, and an item in the birthday category gets
  // the cake from there.
  return specialDayIcons[specialData?.type ?? 'none'] ?? categoryIcons.get(categoryId) ?? null;
}

/** The icon before the title in plain lists. Only records and lessons have one. */
export function leadingIcon({ categoryId }: ViewEntry): SvgIconComponent | null {
  const hasIcon = categoryId === 'default_category_record' || categoryId === 'default_category_course';
  // Both admitted categories have a row in the table. The fallback turns the undefined that a map
  // lookup may give into the null that callers test for.
  return hasIcon ? (categoryIcons.get(categoryId) ?? null) : null;
}
