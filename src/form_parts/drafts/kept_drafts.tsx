import { type ReactNode, useEffect } from 'react';
import { useService } from '../../ui_common/state/services_context.tsx';
import { formDraftsKey } from './form_drafts.ts';

/** Around a form: a window that is closed or reloaded is hidden first, and may not live until the last keys are kept. */
export function KeptDrafts({ children }: { readonly children: ReactNode }) {
  const drafts = useService(formDraftsKey);
  useEffect(() => {
    const keep = () => void drafts.finishWrites();
    document.addEventListener('visibilitychange', keep);
    return () => document.removeEventListener('visibilitychange', keep);
  }, [drafts]);
  return children;
}
