/*
 * Maps each type of special day to its icon, including 'none', so that a caller can look one up
 * without checking for a kind first.
 */
import CakeOutlined from '@mui/icons-material/CakeOutlined';
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import TimerOutlined from '@mui/icons-material/TimerOutlined';
import type { SpecialEventType } from '../../app_state/enumerations.ts';

const icons = {
  anniversary: FavoriteBorderRounded,
  birthday: CakeOutlined,
  countdown: TimerOutlined,
  none: StarBorderRounded,
};

export function specialDayKindIcon(kind: SpecialEventType) {
  return icons[kind];
}
