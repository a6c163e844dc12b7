import CakeRounded from '@mui/icons-material/CakeRounded';
import CelebrationRounded from '@mui/icons-material/CelebrationRounded';
import CheckCircleOutlineRounded from '@mui/icons-material/CheckCircleOutlineRounded';
import FavoriteBorderRounded from '@mui/icons-material/FavoriteBorderRounded';
import InsightsRounded from '@mui/icons-material/InsightsRounded';
import RadioButtonUncheckedRounded from '@mui/icons-material/RadioButtonUncheckedRounded';
import SchoolRounded from '@mui/icons-material/SchoolRounded';
import SpaRounded from '@mui/icons-material/SpaRounded';
import StickyNote2Rounded from '@mui/icons-material/StickyNote2Rounded';
import TimerRounded from '@mui/icons-material/TimerRounded';
import { type ComponentType, type CSSProperties, useContext } from 'react';
import { ServiceKey } from '../../app_state/services.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';

interface RecordIconProps {
  readonly itemId: string;
  readonly size: number;
}

/**
 * Draws the icon of a record, which is that of its tracker. The folder of the trackers lies above this one and hands it
 * in.
 */
export const recordIconKey = new ServiceKey<ComponentType<RecordIconProps>>('recordIcon');

interface RecordBarIconProps {
  readonly itemId: string;
  readonly className: string | undefined;
  readonly style: CSSProperties | undefined;
}

export function RecordBarIcon({ itemId, ...look }: RecordBarIconProps) {
  const RecordIcon = useContext(ServicesContext).find(recordIconKey);
  if (!RecordIcon) return <InsightsRounded {...look} />;
  return (
    <span {...look}>
      <RecordIcon itemId={itemId} size={12} />
    </span>
  );
}

/**
 * The icon of an all-day item. A month may show a hundred of them: the component for icons would cost more than the
 * rest of the bar.
 */
function AllDayIcon(look: Omit<RecordBarIconProps, 'itemId'>) {
  return (
    <svg aria-hidden viewBox="0 0 24 24" fill="currentcolor" {...look}>
      <path d="M20 3h-1V2a1 1 0 0 0-2 0v1H7V2a1 1 0 0 0-2 0v1H4a2 2 0 0 0-2 2v16c0 1.1.9 2 2 2h16a2 2 0 0 0 2-2V5a2 2 0 0 0-2-2m-1 18H5a1 1 0 0 1-1-1V8h16v12a1 1 0 0 1-1 1" />
    </svg>
  );
}

const categoryIcons = new Map([
  ['default_category_holiday', CelebrationRounded],
  ['default_category_solar_term', SpaRounded],
  ['default_category_note', StickyNote2Rounded],
  ['default_category_record', InsightsRounded],
  ['default_category_birthday', CakeRounded],
  ['default_category_anniversary', FavoriteBorderRounded],
  ['default_category_countdown', TimerRounded],
  ['default_category_course', SchoolRounded],
]);

/** The icon that tells what kind of item this is. Null for an ordinary one with a time. */
export function iconOf({ kind, completed, categoryId, allDay }: ViewEntry) {
  if (kind === 'todo') return completed ? CheckCircleOutlineRounded : RadioButtonUncheckedRounded;
  return categoryIcons.get(categoryId) ?? (allDay ? AllDayIcon : null);
}
