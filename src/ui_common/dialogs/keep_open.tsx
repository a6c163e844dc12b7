import { createContext, useContext, useLayoutEffect } from 'react';
import type { Layer } from './layer.ts';

export const KeepOpenContext = createContext<Layer['keepOpen'] | null>(null);

/** While something is being saved, neither Escape nor the back gesture closes the dialog that it stands in. */
export function useKeepOpen(isSaving: boolean): void {
  const keepOpen = useContext(KeepOpenContext);
  useLayoutEffect(() => (isSaving ? keepOpen?.() : undefined), [isSaving, keepOpen]);
}
