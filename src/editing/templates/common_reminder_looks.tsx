/*
 * Holds how the categories and templates of common reminders look: labels, icons and colours. The
 * picker walks the category list for its filter and its sections, and looks up icons by template
 * id. The tinted style turns a colour into two CSS custom properties, one for the ground and one
 * for the text on it; the picker's sections and the chips of the quick row both use it. Nothing
 * here keeps state, and the palette is handed in by the caller.
 */
import AccountBalanceWalletOutlined from '@mui/icons-material/AccountBalanceWalletOutlined';
import AcUnitRounded from '@mui/icons-material/AcUnitRounded';
import ApartmentRounded from '@mui/icons-material/ApartmentRounded';
import BadgeOutlined from '@mui/icons-material/BadgeOutlined';
import BoltRounded from '@mui/icons-material/BoltRounded';
import CarRepairRounded from '@mui/icons-material/CarRepairRounded';
import ChecklistRounded from '@mui/icons-material/ChecklistRounded';
import CleaningServicesOutlined from '@mui/icons-material/CleaningServicesOutlined';
import CloudUploadOutlined from '@mui/icons-material/CloudUploadOutlined';
import CreditCardRounded from '@mui/icons-material/CreditCardRounded';
import EventRepeatRounded from '@mui/icons-material/EventRepeatRounded';
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import FilterAltOutlined from '@mui/icons-material/FilterAltOutlined';
import HealthAndSafetyOutlined from '@mui/icons-material/HealthAndSafetyOutlined';
import HomeRepairServiceOutlined from '@mui/icons-material/HomeRepairServiceOutlined';
import HouseOutlined from '@mui/icons-material/HouseOutlined';
import MedicalServicesOutlined from '@mui/icons-material/MedicalServicesOutlined';
import MedicationOutlined from '@mui/icons-material/MedicationOutlined';
import MonitorHeartOutlined from '@mui/icons-material/MonitorHeartOutlined';
import VaccinesOutlined from '@mui/icons-material/VaccinesOutlined';
import type { CSSProperties } from 'react';
import { type Color, cssColor, layOver, withOpacity } from '../../ui_common/look/color.ts';
import { blendUntilContrast } from '../../ui_common/look/contrast.ts';
import type { AppPalette } from '../../ui_common/look/palette.ts';
import type { SegmentIcon } from '../../ui_common/segments/segment.tsx';
import type { CommonReminderCategory } from './common_reminder_templates.ts';

interface CategoryLook {
  /**
   * Ties the look to its templates: the picker filters by it and finds the look again with it, so
   * a category without an entry gets neither a filter chip nor a section.
   */
  readonly category: CommonReminderCategory;
  readonly label: string;
  /**
   * A component and not an element, so that each place renders its own.
   */
  readonly icon: SegmentIcon;
  /** The colour of the category. Null: the accent colour. */
  readonly color: Color | null;
}

/** All categories, in the order in which they are shown. */
export const categoryLooks: readonly CategoryLook[] = [
  { category: 'finance', label: '财务缴费', icon: AccountBalanceWalletOutlined, color: null },
  { category: 'home', label: '居家维护', icon: HomeRepairServiceOutlined, color: 0xff009688 },
  { category: 'health', label: '健康管理', icon: FavoriteBorderRounded, color: 0xffd81b60 },
  { category: 'documentsAndVehicles', label: '证件车辆', icon: BadgeOutlined, color: 0xfff57c00 },
  { category: 'routine', label: '定期事务', icon: EventRepeatRounded, color: 0xff673ab7 },
];

/**
 * Keyed by the id of the template. The type takes any string, so the compiler does not notice a
 * template that has no entry here; the picker shows a bell for it.
 */
export const templateIcons: Readonly<Record<string, SegmentIcon>> = {
  credit_card_payment: CreditCardRounded,
  rent_payment: HouseOutlined,
  property_fee_payment: ApartmentRounded,
  utility_payment: BoltRounded,
  replace_toothbrush: CleaningServicesOutlined,
  replace_water_filter: FilterAltOutlined,
  replace_consumable: FilterAltOutlined,
  air_conditioner_cleaning: AcUnitRounded,
  health_check: MonitorHeartOutlined,
  dental_check: MedicalServicesOutlined,
  dental_cleaning: MedicalServicesOutlined,
  medicine_restock: MedicationOutlined,
  vaccination: VaccinesOutlined,
  id_card_renewal: BadgeOutlined,
  vehicle_inspection: CarRepairRounded,
  vehicle_insurance: HealthAndSafetyOutlined,
  data_backup: CloudUploadOutlined,
  weekly_review: ChecklistRounded,
};

/** The style of what has a tinted ground, and a text of that colour which can be read on it. */
export function tintedStyle(palette: AppPalette, color: Color | null): CSSProperties {
  // Null stands for the accent colour of the palette in use, so such a category changes with the
  // palette while the others keep their fixed tone.
  const tone = color ?? palette.accent;
  // The ground is translucent, so what is seen is this tint over the surface. The text is
  // therefore matched against the two laid over each other; measured against the bare tone it
  // would be judged on a ground that nobody sees. The cast below is needed because CSSProperties
  // does not know custom properties.
  const ground = withOpacity(tone, 0.11);
  return {
    '--tone-ground': cssColor(ground),
    '--tone-text': cssColor(blendUntilContrast(palette, tone, layOver(ground, palette.surface))),
  } as CSSProperties;
}
