import type { ReactNode } from 'react';
import type { Draw } from './layer.ts';

/** What a caller's function draws. Files that draw nothing themselves pass it on without knowing its type. */
export function drawn(draw: Draw | undefined): ReactNode {
  return draw?.() as ReactNode;
}
