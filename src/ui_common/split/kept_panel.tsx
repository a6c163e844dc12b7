import { Activity, type ReactNode, useState } from 'react';

interface KeptPanelProps {
  readonly visible: boolean;
  readonly children: ReactNode;
}

/**
 * Builds its content when it is first shown. Hidden again, the content keeps its inputs and scroll positions but is
 * neither drawn nor kept up to date.
 */
export function KeptPanel({ visible, children }: KeptPanelProps) {
  const [wasShown, setWasShown] = useState(visible);
  if (visible && !wasShown) setWasShown(true);
  return wasShown && <Activity mode={visible ? 'visible' : 'hidden'}>{children}</Activity>;
}
