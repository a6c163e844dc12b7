import type { ComponentType, MouseEvent } from 'react';
import { useCompactScreen } from '../../../ui_common/look/use_screen.tsx';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';

interface AppBarActionProps {
  readonly compactIcon: ComponentType;
  readonly wideIcon: ComponentType;
  readonly tooltip: string;
  readonly onClick: (event: MouseEvent<HTMLElement>) => void;
  readonly className?: string | undefined;
}

/** A button for the item of a page: larger for fingers, closer to others beside a mouse. */
export function AppBarAction({ compactIcon, wideIcon, className = '', ...button }: AppBarActionProps) {
  const isCompact = useCompactScreen();
  const Icon = isCompact ? compactIcon : wideIcon;
  return (
    <CvAppBarActionButton
      {...button}
      className={className}
      icon={<Icon />}
      density={isCompact ? 'standard' : 'compact'}
    />
  );
}
