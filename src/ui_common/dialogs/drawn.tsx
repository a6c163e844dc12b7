import type { ReactNode } from 'react';
import type { Draw } from './layer.ts';

/**
 * Calls what a caller has handed over to be drawn. Files that draw nothing themselves pass such functions on without
 * knowing their type.
 */
export function drawn(draw: Draw | undefined): ReactNode {
  return draw?.() as ReactNode;
}
