import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import { CardAction } from '../frame/card_action.tsx';

interface ViewAllActionProps {
  readonly isFestivals: boolean;
  readonly onClick: () => void;
}

/** A button that leads from a small card, which has room for a single day, to all of them. */
export function ViewAllAction({ isFestivals, onClick }: ViewAllActionProps) {
  return (
    <CardAction
      icon={<FormatListBulletedRounded />}
      tooltip={isFestivals ? '查看全部节日节气' : '查看全部重要日'}
      onClick={onClick}
    />
  );
}
